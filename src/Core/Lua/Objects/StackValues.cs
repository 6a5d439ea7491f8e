using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// Reads arguments where Lua keeps them. To ask the library takes two calls for each, which would be a quarter of the time of a call from
/// a script. The places are no part of Lua's interface, but Lua 5.2 changes no more, and a test at the first use compares them with
/// what the library says.
/// </summary>
static unsafe class StackValues
{
    [StructLayout(LayoutKind.Explicit, Size = 16)]
    struct Slot
    {
        [FieldOffset(0)] public double Number;
        [FieldOffset(0)] public int Truth;
        [FieldOffset(0)] public nint Userdata;
        [FieldOffset(8)] public int Type;
    }

    /// <summary>Where a thread has the end of its stack and the call that runs, and a userdata its content.</summary>
    const int Top = 16, Call = 32, Content = 40;

    const int TypeMask = 15;

    /// <summary>False: the library must be asked.</summary>
    internal static readonly bool AreKnown = sizeof(nint) == 8 && AreAsExpected();

    /// <summary>The type of an argument, with its number; 1 for true.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static int Read(nint L, int argument, out double number)
    {
        Slot* slot = Find(L, argument);
        int type = slot == null ? LUA_TNONE : slot->Type & TypeMask;
        number = type == LUA_TNUMBER ? slot->Number : type == LUA_TBOOLEAN ? slot->Truth : 0;
        return type;
    }

    /// <summary>The handle in a userdata, which always has room for one; 0 for every other value.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static nint ReadHandle(nint L, int argument)
    {
        Slot* slot = Find(L, argument);
        return slot != null && (slot->Type & TypeMask) == LUA_TUSERDATA ? *(nint*)(slot->Userdata + Content) : 0;
    }

    /// <summary>A call begins with the address of its function on the stack, which the arguments follow.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static Slot* Find(nint L, int argument)
    {
        Slot* slot = **(Slot***)(L + Call) + argument;
        return slot < *(Slot**)(L + Top) ? slot : null;
    }

    static bool AreAsExpected()
    {
        nint L = luaL_newstate();
        lua_pushnumber(L, 0.1);
        lua_pushboolean(L, true);
        *(nint*)lua_newuserdata(L, (nuint)sizeof(nint)) = 12345;
        lua_pushstring(L, "text");
        lua_pushlightuserdata(L, L);
        lua_newtable(L);
        lua_pushnil(L);
        bool same = true;
        for (int i = lua_gettop(L) + 1; i > 0; i--)
            same &= Read(L, i, out double read) == AskValue(L, i, out double asked) && read == asked && ReadHandle(L, i) == AskHandle(L, i);
        lua_close(L);
        return same;
    }
}
