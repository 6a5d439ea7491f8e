/*
 * Builds a shader program in an offscreen OpenGL context just to get the compiler's messages, then
 * deletes it. The first Check opens the context; if that fails, this and later calls return an
 * empty text. Window, context and device are shared by all callers and used only under the lock.
 */
using System;
using System.Threading;
using Engine.Desktop;
using SDL;
using Silk.NET.OpenGL;
using static SDL.SDL3;

namespace Content;

/// <summary>Compiles shaders with OpenGL, without any screen. Any thread.</summary>
static unsafe class ShaderCompiler
{
    static readonly Lock s_lock = new();
    static SDL_Window* s_window;
    static SDL_GLContextState* s_context;
    static OpenGLDevice? s_device;
    static bool s_tried;

    /// <summary>The compiler's messages. Empty without a fault, and on a machine without OpenGL.</summary>
    internal static string Check(string vertex, string fragment)
    {
        lock (s_lock)
        {
            if (!s_tried) Open();
            if (s_device == null) return "";
            // A context can be current on only one thread at a time, so it is taken here and
            // released below for whichever thread comes next.
            SDL_GL_MakeCurrent(s_window, s_context);
            var program = s_device.CreateProgram(vertex, fragment, out string messages);
            if (program != null) s_device.Delete(Engine.DeviceObject.Program, program.Id);
            SDL_GL_MakeCurrent(s_window, null);
            return messages;
        }
    }

    static void Open()
    {
        // Set before the attempt, so that a failure is neither tried again nor warned of twice.
        s_tried = true;
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "offscreen"u8);
        if (SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO))
        {
            // SDL wants these attributes before the window is created.
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_PROFILE_MASK, (int)SDL_GLProfile.SDL_GL_CONTEXT_PROFILE_CORE);
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MAJOR_VERSION, 3);
            SDL_GL_SetAttribute(SDL_GLAttr.SDL_GL_CONTEXT_MINOR_VERSION, 3);
            s_window = SDL_CreateWindow("shaders"u8, 1, 1, SDL_WindowFlags.SDL_WINDOW_OPENGL);
            s_context = s_window == null ? null : SDL_GL_CreateContext(s_window);
        }
        if (s_context != null) s_device = new OpenGLDevice(GL.GetApi(name => SDL_GL_GetProcAddress(name)));
        else Console.Error.WriteLine($"warning: shaders are not checked, there is no OpenGL 3.3: {SDL_GetError()}");
    }
}
