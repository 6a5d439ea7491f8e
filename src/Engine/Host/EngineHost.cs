using System;
using System.Collections.Generic;
using System.IO;
using System.Reflection;
using System.Threading.Tasks;

namespace Engine;

/// <summary>
/// Runs the engine on the devices that a subclass gives it. One host per process; the thread that starts it is the main thread.
/// </summary>
public abstract class EngineHost(HostOptions options, IHostClock clock) : IDisposable
{
    /// <summary>The game asks for the end, and may still refuse it; or the host ends without asking. Any thread.</summary>
    static volatile bool s_quitRequested, s_mustEnd;
    static volatile int s_exitCode;

    /// <summary>The time at which the next frame is due, by <see cref="Clock"/>.</summary>
    double _nextFrame;

    /// <summary>The host of this process; stays readable after its end.</summary>
    public static EngineHost? Current { get; private set; }

    public HostOptions Options { get; } = options;
    public IHostClock Clock { get; } = clock;
    /// <summary>Where the window's input enters the engine, or a script's.</summary>
    public InputQueue Input => InputState.Queue;
    /// <summary>Null without a sound device: sounds then follow the host's clock.</summary>
    public IAudioOutput? AudioOutput { get; protected set; }

    /// <summary>The player cannot see the window.</summary>
    public bool IsPaused { get; private set; }
    /// <summary>The first frame runs, or has run: each frame looks at its end whether the engine is to end.</summary>
    internal bool HasBegun { get; private set; }
    /// <summary>All objects are destroyed; the process is about to exit.</summary>
    public bool HasEnded { get; private set; }
    public int ExitCode => s_exitCode;
    protected static bool IsQuitRequested => s_quitRequested || s_mustEnd;

    /// <summary>Runs exactly one frame; false when the engine has ended, also by this frame.</summary>
    public bool Step()
    {
        HasBegun = true;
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

    /// <summary>Answers the system's questions to the window while the main thread waits for something. Input of that time counts in the next frame.</summary>
    public virtual void KeepWindowAlive() { }

    /// <summary>Shows the picture that was drawn.</summary>
    protected internal virtual void Present() { }

    protected internal virtual void OpenUrl(string url) => Debug.Log($"Open '{url}'");

    /// <summary>Text that the player copies and pastes.</summary>
    protected internal virtual string ClipboardText { get; set; } = "";

    /// <summary>Frames per second; 0 when something else sets the pace. More than the screen can show is of no use.</summary>
    protected internal virtual int FrameRateLimit => Application.targetFrameRate > 0 ? Application.targetFrameRate : Screen.RefreshRate;

    /// <summary>Returns when the next frame is due. A late frame does not make the following ones hurry.</summary>
    internal void WaitForFrame()
    {
        if (FrameRateLimit <= 0) return;
        Clock.WaitUntil(_nextFrame);
        _nextFrame = Math.Max(_nextFrame, Clock.Now - 0.5 / FrameRateLimit) + 1.0 / FrameRateLimit;
    }

    /// <summary>The window was hidden from the player, or shown again.</summary>
    public void SetPaused(bool paused)
    {
        if (IsPaused == paused) return;
        IsPaused = paused;
        LifeCycle.SendWindowChange(Callback.OnApplicationPause, paused);
    }

    public void SetFocused(bool focused) => LifeCycle.SendWindowChange(Callback.OnApplicationFocus, focused);

    /// <summary>Ends the engine after this frame. Unlike with <see cref="Application.Quit"/> nobody is asked: it is the host that ends. Any thread.</summary>
    public static void RequestEnd(int exitCode = 0)
    {
        s_exitCode = exitCode;
        s_mustEnd = true;
    }

    internal static void RequestQuit(int exitCode)
    {
        s_exitCode = exitCode;
        s_quitRequested = true;
    }

    /// <summary>The last thing in a frame. A quit asked for by a listener counts for the next frame.</summary>
    internal void CheckForQuit()
    {
        if (!IsQuitRequested) return;
        s_quitRequested = false;
        if (s_mustEnd || Application.AskToQuit()) End();
    }

    void End()
    {
        Guard.Run(LifeCycle.SendQuit);
        Guard.Run(LifeCycle.DestroyEverything);
        HasEnded = true;
        Guard.Run(PlayerPrefs.Save);
        Guard.Run(SecureStore.Save);
        Guard.Run(CloseDevices);
    }

    /// <summary>Brings the engine up to the first frame.</summary>
    public void Start()
    {
        if (Current != null) throw new InvalidOperationException("The engine was started before; a process runs one host.");
        Current = this;
        StartClock.Mark("the program");
        MainThread.Bind();
        HostStopwatch.HostClock = Clock;
        Application.Profile = Options.Profile;
        ConsoleLog.Sink = new LogSink(Application.consoleLogPath, Options.LogToConsole);
        Guard.Run(MakeDeviceFolders);
        CrashReports.Listen();
        Screen.TakeProfile();
        // Modules are loaded while the window opens, which takes longer.
        Task<StartupHooks> loading = Task.Run(() => new StartupHooks(LoadModules(Options.Modules)));
        OpenDevices();
        StartClock.Mark("window and sound");

        StartupHooks hooks = loading.GetAwaiter().GetResult();
        BuiltinAssets.MountPackage();
        hooks.Run(StartupPhase.ModulesLoaded);
        hooks.Run(StartupPhase.BeforeFirstScene);
        StartClock.Mark("modules");
        if (Options.FirstScene != null) LoadFirstScene(Options.FirstScene);
        hooks.Run(StartupPhase.AfterFirstScene);
        Time.MarkStart(Clock.Now);
    }

    /// <summary>The folders that a phone makes when it installs a program.</summary>
    static void MakeDeviceFolders()
    {
        foreach (string folder in new[] { Application.persistentDataPath, Application.temporaryCachePath })
            if (folder != "") Directory.CreateDirectory(folder);
    }

    static void LoadFirstScene(string name)
    {
        SceneManager.LoadScene(name);
        SceneSwitch.RunPending();
    }

    /// <summary>All at the start: the platform alone would load a module at its first use, and look-ups of types by name would miss it until then.</summary>
    static List<Assembly> LoadModules(IEnumerable<string> names)
    {
        List<Assembly> modules = [typeof(EngineHost).Assembly];
        foreach (string name in names)
        {
            try
            {
                modules.Add(Assembly.Load(name));
            }
            catch (Exception failure) when (failure is IOException or BadImageFormatException)
            {
                Debug.LogError($"Module '{name}' is left out: {failure.Message}");
            }
        }
        return modules;
    }
}
