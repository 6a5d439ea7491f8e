using SDL;

namespace Engine.Desktop;

/// <summary>From the window system's keys to the engine's numbers.</summary>
static class KeyNumbers
{
    /// <summary>The key above the tabulator, which has another letter on each kind of keyboard, counts by its place.</summary>
    internal static int From(in SDL_KeyboardEvent pressed) => pressed.scancode == SDL_Scancode.SDL_SCANCODE_GRAVE ? '`' : From(pressed.key);

    /// <summary>-1 for keys that the engine does not know.</summary>
    static int From(SDL_Keycode key) => key switch
    {
        > 0 and < (SDL_Keycode)128 => (int)key,
        SDL_Keycode.SDLK_UP => Key.Up,
        SDL_Keycode.SDLK_DOWN => Key.Down,
        SDL_Keycode.SDLK_RIGHT => Key.Right,
        SDL_Keycode.SDLK_LEFT => Key.Left,
        SDL_Keycode.SDLK_INSERT => Key.Insert,
        SDL_Keycode.SDLK_HOME => Key.Home,
        SDL_Keycode.SDLK_END => Key.End,
        SDL_Keycode.SDLK_PAGEUP => Key.PageUp,
        SDL_Keycode.SDLK_PAGEDOWN => Key.PageDown,
        >= SDL_Keycode.SDLK_F1 and <= SDL_Keycode.SDLK_F12 => Key.F1 + (int)(key - SDL_Keycode.SDLK_F1),
        SDL_Keycode.SDLK_LSHIFT => Key.LeftShift,
        SDL_Keycode.SDLK_RSHIFT => Key.RightShift,
        SDL_Keycode.SDLK_LCTRL => Key.LeftControl,
        SDL_Keycode.SDLK_RCTRL => Key.RightControl,
        SDL_Keycode.SDLK_LALT => Key.LeftAlt,
        SDL_Keycode.SDLK_RALT => Key.RightAlt,
        _ => -1,
    };
}
