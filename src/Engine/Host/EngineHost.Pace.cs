using System;

namespace Engine;

public abstract partial class EngineHost
{
    double _nextFrame;

    public bool IsPaused { get; private set; }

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
}
