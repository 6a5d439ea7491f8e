using System.IO;
using SDL;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Engine.Desktop;

/// <summary>The engine in a window, with sound.</summary>
public sealed partial class DesktopHost(HostOptions options) : EngineHost(options, HostStopwatch.HostClock)
{
    GameWindow _window = null!;

    /// <summary>The screen sets the pace while it shows the game, unless the game wants a slower one.</summary>
    protected internal override int FrameRateLimit => _window.HasVerticalSync && !IsPaused && base.FrameRateLimit >= Screen.RefreshRate ? 0 : base.FrameRateLimit;

    /// <exception cref="IOException">There is no screen, or it cannot do OpenGL 3.3.</exception>
    protected internal override void OpenDevices()
    {
        // The engine listens to signals itself, and one finger must not also be a mouse.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"u8);
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"u8);
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0"u8);
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO)) throw new IOException($"There is no screen: {SDL_GetError()}");

        _window = new GameWindow(Application.productName, Screen.width, Screen.height);
        Graphics.Device = new OpenGLDevice(GL.GetApi(GameWindow.GetProcAddress));
        TakeWindowSize();
        AudioOutput = SoundDevice.Open();
    }

    protected internal override void OpenUrl(string url) => SDL_OpenURL(url);

    protected internal override string ClipboardText
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    protected internal override void Present() => _window.Swap(QualitySettings.vSyncCount);

    protected internal override void CloseDevices()
    {
        AudioOutput?.Dispose();
        Graphics.Device.Dispose();
        _window.Dispose();
        SDL_Quit();
    }

    void TakeWindowSize()
    {
        var size = _window.Size;
        Screen.Resize(size.x, size.y);
        if (_window.RefreshRate is > 0 and var rate) Screen.RefreshRate = rate;
    }
}
