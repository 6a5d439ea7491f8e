using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine.Desktop;

/// <summary>
/// On X11 SDL hears of each click twice, from the mouse and from the pointer that all mice move, and takes both for one as long as the second comes
/// before the button is up. Window managers that see clicks first hold back those of the pointer: then a short click would become two. So only the
/// pointer's count.
/// </summary>
static unsafe class DoubledClicks
{
    const int GenericEvent = 35, ButtonPress = 4, ButtonRelease = 5, FirstOfWheel = 4, LastOfWheel = 7;

    internal static void Prevent() => SDL_SetX11EventHook(&IsWanted, 0);

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool IsWanted(nint _, nint received)
    {
        var message = (Message*)received;
        if (message->Type != GenericEvent || message->Kind is not (ButtonPress or ButtonRelease) || message->Click == null) return true;
        // A turn of the wheel, which counts as a button, is taken from the mouse only.
        return message->Click->Device != message->Click->Mouse || message->Click->Button is >= FirstOfWheel and <= LastOfWheel;
    }

    /// <summary>XGenericEventCookie.</summary>
    [StructLayout(LayoutKind.Explicit)]
    struct Message
    {
        [FieldOffset(0)] internal int Type;
        [FieldOffset(36)] internal int Kind;
        [FieldOffset(48)] internal Click* Click;
    }

    /// <summary>XIDeviceEvent.</summary>
    [StructLayout(LayoutKind.Explicit)]
    struct Click
    {
        /// <summary>Who tells of the click: the pointer or a mouse.</summary>
        [FieldOffset(48)] internal int Device;
        /// <summary>Whose button it was.</summary>
        [FieldOffset(52)] internal int Mouse;
        [FieldOffset(56)] internal int Button;
    }
}
