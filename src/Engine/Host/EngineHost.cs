using System;

namespace Engine;

/// <summary>
/// Runs the engine on the devices that a subclass gives it. One host per process; the thread that starts it is the main thread.
/// </summary>
public abstract partial class EngineHost(HostOptions options, IHostClock clock) : IDisposable
{
    /// <summary>The host of this process; stays readable after its end.</summary>
    public static EngineHost? Current { get; private set; }

    public HostOptions Options { get; } = options;
    public IHostClock Clock { get; } = clock;
    /// <summary>Where the window's input enters the engine, or a script's.</summary>
    public InputQueue Input => InputState.Queue;
    /// <summary>Null without a sound device: sounds then follow the host's clock.</summary>
    public IAudioOutput? AudioOutput { get; protected set; }

    /// <summary>Runs exactly one frame; false when the engine has ended, also by this frame.</summary>
    public bool Step()
    {
        if (!HasEnded) PlayerLoop.RunFrame();
        return !HasEnded;
    }

    /// <summary>Runs frames until something asks to quit; returns the exit code.</summary>
    public int Run()
    {
        while (Step()) { }
        return ExitCode;
    }

    public virtual void Dispose() => GC.SuppressFinalize(this);

    protected internal virtual void OpenDevices() { }
    protected internal virtual void CloseDevices() { }

    /// <summary>Takes in what the window and the input devices report.</summary>
    protected internal virtual void PollEvents() { }

    /// <summary>Lets the window answer the system while the main thread waits for others. What it reports counts in the next frame.</summary>
    public virtual void KeepWindowAlive() { }

    /// <summary>Shows the picture that was drawn.</summary>
    protected internal virtual void Present() { }

    protected internal virtual void OpenUrl(string url) => Debug.Log($"Open '{url}'");

    /// <summary>Text that the player copies and pastes.</summary>
    protected internal virtual string ClipboardText { get; set; } = "";
}
