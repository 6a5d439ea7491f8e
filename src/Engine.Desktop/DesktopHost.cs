using System;
using System.IO;
using SDL;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Engine.Desktop;

/// <summary>The engine in a window, with sound.</summary>
public sealed unsafe class DesktopHost(HostOptions options) : EngineHost(options, HostStopwatch.HostClock)
{
    /// <summary>How long a game at rest sleeps before it looks whether a signal asked it to quit.</summary>
    const int RestMilliseconds = 100;
    /// <summary>Often enough for a game that nobody sees to keep its connections.</summary>
    const int HiddenFrameRate = 10;

    GameWindow _window = null!;
    SoundDevice? _sound;
    /// <summary>The desktop has stopped showing pictures without a word.</summary>
    bool _isUnseen;

    /// <summary>The screen sets the pace while it shows the game, unless the game wants a slower one.</summary>
    protected internal override int FrameRateLimit
    {
        get
        {
            int wanted = base.FrameRateLimit;
            if (IsPaused) return wanted > 0 ? Math.Min(wanted, HiddenFrameRate) : HiddenFrameRate;
            return _window.HasVerticalSync && wanted >= Screen.RefreshRate ? 0 : wanted;
        }
    }

    /// <exception cref="IOException">There is no screen, or it cannot do OpenGL 3.3.</exception>
    protected internal override void OpenDevices()
    {
        // Task bars and sound mixers show the name; without it they would have that of the runtime.
        SDL_SetAppMetadata(Application.productName, Application.version, Application.productName);
        // The engine listens to signals itself, and one finger must not also be a mouse.
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"u8);
        SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"u8);
        SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0"u8);
        // A click on a window that lies behind others is meant for what it hits, as in other programs.
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1"u8);
        // Text fields show themselves what an input method composes.
        SDL_SetHint(SDL_HINT_IME_IMPLEMENTED_UI, "composition"u8);
        DoubledClicks.Prevent();
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO)) throw new IOException($"There is no screen: {SDL_GetError()}");

        _window = new GameWindow(Application.productName, Screen.width, Screen.height, Input);
        Graphics.Device = new OpenGLDevice(GL.GetApi(GameWindow.GetProcAddress));
        TakeWindowSize();
        AudioOutput = _sound = SoundDevice.Open();
    }

    protected internal override void OpenUrl(string url) => SDL_OpenURL(url);

    protected internal override string ClipboardText
    {
        get => SDL_GetClipboardText() ?? "";
        set => SDL_SetClipboardText(value);
    }

    protected internal override void Present()
    {
        ShownPictures.Ask(Clock.Now);
        _window.Swap(QualitySettings.vSyncCount);
    }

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
        Screen.scale = _window.DisplayScale;
        if (_window.RefreshRate is > 0 and var rate) Screen.RefreshRate = rate;
    }

    protected internal override void PollEvents()
    {
        _window.TextInput.Follow(Engine.Input.keyFocus, _window.PixelDensity);
        SDL_Event received;
        while (SDL_PollEvent(&received)) Take(received);
        LookWhetherSeen();
        RestSound();
        // Phones stop a hidden game whatever it wants.
        while (IsPaused && (Application.isMobilePlatform || !Application.runInBackground) && !IsQuitRequested)
        {
            if (SDL_WaitEventTimeout(&received, RestMilliseconds)) Take(received);
            LookWhetherSeen();
            RestSound();
        }
    }

    void LookWhetherSeen()
    {
        bool isUnseen = ShownPictures.AreLate(Clock.Now);
        if (isUnseen == _isUnseen) return;
        _isUnseen = isUnseen;
        SetPaused(isUnseen || _window.IsHidden);
    }

    /// <summary>A hidden game that holds its sounds needs no silence mixed; a game may also play on.</summary>
    void RestSound() => _sound?.SetResting(IsPaused && AudioSettings.paused, Clock.Now);

    public override void KeepWindowAlive() => SDL_PumpEvents();

    void Take(in SDL_Event received)
    {
        switch (received.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED: Application.Quit(); break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED or SDL_EventType.SDL_EVENT_WINDOW_HIDDEN or SDL_EventType.SDL_EVENT_WINDOW_OCCLUDED:
                SetPaused(true);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_SHOWN or SDL_EventType.SDL_EVENT_WINDOW_EXPOSED:
                SetPaused(_isUnseen || _window.IsHidden);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED: SetFocused(true); break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                _window.TextInput.Leave();
                SetFocused(false);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED or SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED
                or SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_SCALE_CHANGED: TakeWindowSize(); break;
            case SDL_EventType.SDL_EVENT_LOW_MEMORY: Application.RaiseLowMemory(); break;
            default: TakeInput(received); break;
        }
    }

    void TakeInput(in SDL_Event received)
    {
        switch (received.Type)
        {
            case SDL_EventType.SDL_EVENT_KEY_DOWN: Input.KeyDown(KeyNumbers.From(received.key)); break;
            case SDL_EventType.SDL_EVENT_KEY_UP: Input.KeyUp(KeyNumbers.From(received.key)); break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT: _window.TextInput.Take(received.text); break;
            case SDL_EventType.SDL_EVENT_TEXT_EDITING: _window.TextInput.Take(received.edit); break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION: Input.PointerMove(FromWindow(received.motion.x, received.motion.y)); break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN: Input.PointerDown(ButtonNumber(received.button)); break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP: Input.PointerUp(ButtonNumber(received.button)); break;
            case SDL_EventType.SDL_EVENT_FINGER_DOWN: TakeFinger(received.tfinger, TouchPhase.Began); break;
            case SDL_EventType.SDL_EVENT_FINGER_MOTION: TakeFinger(received.tfinger, TouchPhase.Moved); break;
            case SDL_EventType.SDL_EVENT_FINGER_UP: TakeFinger(received.tfinger, TouchPhase.Ended); break;
            case SDL_EventType.SDL_EVENT_FINGER_CANCELED: TakeFinger(received.tfinger, TouchPhase.Canceled); break;
        }
    }

    /// <summary>Fingers are placed by their share of the window.</summary>
    void TakeFinger(in SDL_TouchFingerEvent finger, TouchPhase phase) =>
        Input.Touch((int)finger.fingerID, phase, new Vector2(finger.x * Screen.width, (1 - finger.y) * Screen.height));

    Vector2 FromWindow(float x, float y) => new(x * _window.PixelDensity, Screen.height - y * _window.PixelDensity);

    /// <summary>The right button is number 1, the middle one 2.</summary>
    static int ButtonNumber(in SDL_MouseButtonEvent button) => button.button switch { 1 => 0, 3 => 1, 2 => 2, var other => other - 1 };
}
