using System;
using System.IO;
using SDL;
using static SDL.SDL3;

namespace Engine.Desktop;

/// <summary>The window with its OpenGL 3.3 core context, which is current on the thread that made it.</summary>
sealed unsafe class GameWindow : IDisposable
{
    readonly SDL_Window* _window;
    readonly SDL_GLContextState* _context;
    int _swapInterval = -1;

    /// <exception cref="IOException">There is no screen, or it cannot do OpenGL 3.3.</exception>
    internal GameWindow(string title, int width, int height, InputQueue input)
    {
        _window = Create(title, width, height);
        if (_window == null) throw Failure("There is no window");
        _context = SDL_GL_CreateContext(_window);
        if (_context == null) throw Failure("The screen has no OpenGL 3.3");
        TextInput = new TextInput(_window, input);
        ShownPictures.Follow(_window);
    }

    internal TextInput TextInput { get; }

    internal Vector2Int Size
    {
        get
        {
            int width, height;
            SDL_GetWindowSizeInPixels(_window, &width, &height);
            return new Vector2Int(width, height);
        }
    }

    /// <summary>It may be minimized, and on another workspace too.</summary>
    internal bool IsHidden =>
        (SDL_GetWindowFlags(_window) & (SDL_WindowFlags.SDL_WINDOW_MINIMIZED | SDL_WindowFlags.SDL_WINDOW_HIDDEN | SDL_WindowFlags.SDL_WINDOW_OCCLUDED)) != 0;

    /// <summary>Pixels per unit of the pointer's positions.</summary>
    internal float PixelDensity => SDL_GetWindowPixelDensity(_window);

    /// <summary>How large the player has the desktop on this screen: 2 for 200 %.</summary>
    internal float DisplayScale => SDL_GetWindowDisplayScale(_window) is > 0 and var scale ? scale : 1;

    /// <summary>0 when the screen does not tell.</summary>
    internal int RefreshRate
    {
        get
        {
            var mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(_window));
            return mode == null ? 0 : (int)MathF.Round(mode->refresh_rate);
        }
    }

    /// <summary>Whether <see cref="Swap"/> really waits for the screen.</summary>
    internal bool HasVerticalSync { get; private set; }

    internal static nint GetProcAddress(string name) => SDL_GL_GetProcAddress(name);

    /// <summary>Shows the picture after so many pictures of the screen; 0 shows it at once.</summary>
    internal void Swap(int interval)
    {
        if (interval != _swapInterval)
        {
            _swapInterval = interval;
            HasVerticalSync = SDL_GL_SetSwapInterval(interval) && interval > 0 && RefreshRate > 0;
        }
        SDL_GL_SwapWindow(_window);
    }

    public void Dispose()
    {
        SDL_GL_DestroyContext(_context);
        SDL_DestroyWindow(_window);
    }

    static SDL_Window* Create(string title, int width, int height)
    {
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_DEPTH_SIZE, 24);
        float scale = FindScale(width, height);
        return SDL_CreateWindow(title, (int)(width * scale), (int)(height * scale),
            SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE | SDL_WindowFlags.SDL_WINDOW_HIGH_PIXEL_DENSITY);
    }

    /// <summary>Some desktops measure windows in pixels, whatever their scale: there it takes more of them, as long as the screen has so many.</summary>
    static float FindScale(int width, int height)
    {
        SDL_DisplayID display = SDL_GetPrimaryDisplay();
        SDL_Rect room;
        float scale = SDL_GetDisplayContentScale(display);
        if (SDL_GetDisplayUsableBounds(display, &room)) scale = Math.Min(scale, Math.Min((float)room.w / width, (float)room.h / height));
        return Math.Max(scale, 1);
    }

    static IOException Failure(string what) => new($"{what}: {SDL_GetError()}");
}
