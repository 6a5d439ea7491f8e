/*
 * Gives the tests one shared OpenGL device, drawing through SDL's offscreen video driver into a
 * window of 320 x 200. The first Get sets everything up and makes it Graphics.Device; later calls
 * hand back the same one.
 */
using System;
using Engine.Desktop;
using SDL;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Engine.Tests;

/// <summary>Real OpenGL without any screen; made by the first test that draws, it lives as long as the process.</summary>
static unsafe class GraphicsContext
{
    static OpenGLDevice? s_device;

    public static OpenGLDevice Get()
    {
        if (s_device != null) return s_device;
        TestHost.Get();
        // Has to come before SDL_Init, which picks the driver; the GL attributes likewise have to
        // be set before the window is created.
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen"u8);
        Check(SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO));
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, 1);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
        SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
        var window = SDL_CreateWindow("tests"u8, 320, 200, SDL_WindowFlags.SDL_WINDOW_OPENGL);
        Check(window != null);
        Check(SDL_GL_CreateContext(window) != null);
        s_device = new OpenGLDevice(GL.GetApi(name => SDL_GL_GetProcAddress(name))) { WindowSize = new Vector2Int(320, 200) };
        Graphics.Device = s_device;
        QualitySettings.antiAliasing = 1;   // pixels are compared
        return s_device;
    }

    static void Check(bool worked)
    {
        if (!worked) throw new InvalidOperationException($"No OpenGL for the tests: {SDL_GetError()}");
    }
}
