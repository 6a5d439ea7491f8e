/*
 * Turns SDL's event queue into calls on the engine. PollEvents hands each event to Take, which
 * deals with quitting, pausing, focus, window size and low memory itself and passes the rest to
 * TakeInput for keys, text, pointer and fingers. Positions leave here in pixels counted from the
 * bottom of the window, whereas SDL counts from the top. While the game is paused and may not run
 * on, PollEvents does not return, which holds up its caller.
 */
using SDL;
using static SDL.SDL3;

namespace Engine.Desktop;

public sealed unsafe partial class DesktopHost
{
    /// <summary>How long a game at rest sleeps before it looks whether a signal asked it to quit.</summary>
    const int RestMilliseconds = 100;

    protected internal override void PollEvents()
    {
        SDL_Event received;
        while (SDL_PollEvent(&received)) Take(received);
        // Phones stop a hidden game whatever it wants.
        while (IsPaused && (Application.isMobilePlatform || !Application.runInBackground) && !IsQuitRequested)
        {
            // An event ends the wait early, so a restored window resumes at once. The time limit
            // matters because a quit asked for by a signal need not arrive as an event; the loop
            // condition sees it after at most one such wait.
            if (SDL_WaitEventTimeout(&received, RestMilliseconds)) Take(received);
        }
    }

    /// <summary>
    /// This only gathers events into SDL's queue; they stay there until PollEvents takes them.
    /// </summary>
    public override void KeepWindowAlive() => SDL_PumpEvents();

    void Take(in SDL_Event received)
    {
        switch (received.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED: Application.Quit(); break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED: SetPaused(true); break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED: SetPaused(false); break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED: SetFocused(true); break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST: SetFocused(false); break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED or SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED: TakeWindowSize(); break;
            case SDL_EventType.SDL_EVENT_LOW_MEMORY: Application.RaiseLowMemory(); break;
            // Events that TakeInput does not name either are dropped there.
            default: TakeInput(received); break;
        }
    }

    void TakeInput(in SDL_Event received)
    {
        switch (received.Type)
        {
            case SDL_EventType.SDL_EVENT_KEY_DOWN: Input.KeyDown(KeyNumbers.From(received.key)); break;
            case SDL_EventType.SDL_EVENT_KEY_UP: Input.KeyUp(KeyNumbers.From(received.key)); break;
            // SDL owns the UTF-8 bytes, so they are copied into a string here.
            case SDL_EventType.SDL_EVENT_TEXT_INPUT: Input.Type(System.Runtime.InteropServices.Marshal.PtrToStringUTF8((nint)received.text.text) ?? ""); break;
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

    /// <summary>
    /// With a density of 2 and a screen 1200 pixels high, (100, 50) becomes (200, 1100).
    /// </summary>
    Vector2 FromWindow(float x, float y) => new(x * _window.PixelDensity, Screen.height - y * _window.PixelDensity);

    /// <summary>The right button is number 1, the middle one 2.</summary>
    static int ButtonNumber(in SDL_MouseButtonEvent button) => button.button switch { 1 => 0, 3 => 1, 2 => 2, var other => other - 1 };
}
