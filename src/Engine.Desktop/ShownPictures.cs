using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine.Desktop;

/// <summary>
/// Tells on Wayland whether anybody sees the window. Many desktops do not say that it lies on a hidden workspace, but all of them answer when they have
/// shown a picture, and then only. Elsewhere, and until the first answer is late, the window counts as seen.
/// </summary>
static unsafe partial class ShownPictures
{
    const string Library = "libwayland-client.so.0";
    /// <summary>The number of a surface's request to be told when its next picture was shown.</summary>
    const uint FrameRequest = 3;
    const double LateSeconds = 1;

    static nint s_surface, s_answerKind;
    static bool s_isWaiting;
    static double s_askedAt;
    /// <summary>The system keeps the address of this list, which has just one function.</summary>
    static readonly nint* s_listener = MakeListener();

    /// <summary>To be called when the window is there.</summary>
    internal static void Follow(SDL_Window* window)
    {
        s_surface = SDL_GetPointerProperty(SDL_GetWindowProperties(window), SDL_PROP_WINDOW_WAYLAND_SURFACE_POINTER, 0);
        if (s_surface != 0) s_answerKind = NativeLibrary.GetExport(NativeLibrary.Load(Library), "wl_callback_interface");
    }

    /// <summary>To be called before each picture.</summary>
    internal static void Ask(double now)
    {
        if (s_surface == 0 || s_isWaiting) return;
        nint noObject = 0;
        nint answer = MakeRequest(s_surface, FrameRequest, &noObject, s_answerKind);
        if (answer == 0 || AddListener(answer, s_listener, 0) != 0) return;
        (s_isWaiting, s_askedAt) = (true, now);
    }

    /// <summary>To be asked after the window's events were taken in, among which the answers come.</summary>
    internal static bool AreLate(double now) => s_isWaiting && now - s_askedAt > LateSeconds;

    static nint* MakeListener()
    {
        var list = (nint*)NativeMemory.Alloc((nuint)sizeof(nint));
        *list = (nint)(delegate* unmanaged[Cdecl]<nint, nint, uint, void>)&Hear;
        return list;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Hear(nint data, nint answer, uint milliseconds)
    {
        Destroy(answer);
        s_isWaiting = false;
    }

    [LibraryImport(Library, EntryPoint = "wl_proxy_marshal_array_constructor")]
    private static partial nint MakeRequest(nint target, uint request, nint* arguments, nint kindOfAnswer);

    [LibraryImport(Library, EntryPoint = "wl_proxy_add_listener")]
    private static partial int AddListener(nint target, nint* listener, nint data);

    [LibraryImport(Library, EntryPoint = "wl_proxy_destroy")]
    private static partial void Destroy(nint target);
}
