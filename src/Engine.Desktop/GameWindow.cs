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

    /// <summary>Pixels per unit of the pointer's positions.</summary>
    internal float PixelDensity => SDL_GetWindowPixelDensity(_window);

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
        return SDL_CreateWindow(title, width, height, SDL_WindowFlags.SDL_WINDOW_OPENGL | SDL_WindowFlags.SDL_WINDOW_RESIZABLE);
    }

    static IOException Failure(string what) => new($"{what}: {SDL_GetError()}");
}
