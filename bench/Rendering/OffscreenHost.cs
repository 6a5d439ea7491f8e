using System.IO;
using Engine;
using Engine.Desktop;
using SDL;
using static SDL.SDL3;
using GL = Silk.NET.OpenGL.GL;

namespace Bench;

/// <summary>The engine with real OpenGL and no screen. Every measurement runs on a thread of its own, which takes the context over.</summary>
static unsafe class OffscreenHost
{
    static SDL_Window* s_window;
    static SDL_GLContextState* s_context;

    /// <summary>The engine's own context.</summary>
    internal static GL Enter()
    {
        if (s_window == null)
        {
            SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen"u8);
            SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "dummy"u8);
            string root = Directory.CreateTempSubdirectory("bench-").FullName;
            new DesktopHost(new HostOptions { Profile = HostProfile.SimulatedAndroid with { Root = root } }).Start();
            s_window = SDL_GL_GetCurrentWindow();
            s_context = SDL_GL_GetCurrentContext();
        }
        SDL_GL_MakeCurrent(s_window, s_context);
        MainThread.Bind();
        return GL.GetApi(name => SDL_GL_GetProcAddress(name));
    }

    /// <summary>A fresh context, whose state nobody else relies on.</summary>
    internal static GL EnterFresh()
    {
        Enter();
        SDL_GL_MakeCurrent(s_window, SDL_GL_CreateContext(s_window));
        return GL.GetApi(name => SDL_GL_GetProcAddress(name));
    }

    internal static void Leave() => SDL_GL_MakeCurrent(s_window, null);
}
