using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>Reads a value by the static type that is wanted; the stack stays as it is.</summary>
    public static class GRead<T>
    {
        internal static Func<nint, int, T>? _invoke;

        static GRead() => GReadInit.DoInit();

        public static T? Invoke(nint L, int index)
        {
            if (_invoke is { } read) return read(L, index);
            if (typeof(T).IsEnum) return (T)Enum.ToObject(typeof(T), lua_tointeger(L, index));
            if (typeof(T).IsValueType) throw new NotSupportedException("Not implement GRead for type: " + typeof(T).Name);
            if (!lua_isuserdata(L, index)) throw new LuaException("no class at first argument. (forgot ':' expression ?)");
            return (T?)lua_toobject(L, index);
        }
    }

    /// <summary>Takes the top value from the stack, also when it cannot be read as that type. An empty stack gives the default.</summary>
    public static T? Pop<T>(nint L, T? defaultVal = default)
    {
        if (lua_gettop(L) < 1) return defaultVal;
        try
        {
            return GRead<T>.Invoke(L, -1);
        }
        finally
        {
            lua_pop(L, 1);
        }
    }

    public static int PopObject<T>(nint L, object? obj)
    {
        Pop<T>(L);
        return 1;
    }

    /// <summary>Pushes nil for an object of another type.</summary>
    public static int PushObject<T>(nint L, object? obj)
    {
        PushObject(L, obj is T ? obj : null);
        return 1;
    }

    internal static class GReadInit
    {
        static GReadInit()
        {
            GRead<bool>._invoke = lua_toboolean;
            GRead<char>._invoke = static (L, i) => (char)lua_tounsigned(L, i);
            GRead<byte>._invoke = static (L, i) => (byte)lua_tounsigned(L, i);
            GRead<sbyte>._invoke = static (L, i) => (sbyte)lua_tointeger(L, i);
            GRead<short>._invoke = static (L, i) => (short)lua_tointeger(L, i);
            GRead<ushort>._invoke = static (L, i) => (ushort)lua_tounsigned(L, i);
            GRead<int>._invoke = lua_tointeger;
            GRead<uint>._invoke = lua_tounsigned;
            GRead<string>._invoke = lua_tostring;
            GRead<float>._invoke = static (L, i) => (float)lua_tonumber(L, i);
            GRead<double>._invoke = lua_tonumber;
            GRead<Table>._invoke = static (L, i) => new Table(L, i);
            GRead<LuaTable>._invoke = static (L, i) => new LuaTable(L, i, false);
            GRead<LuaFunctor>._invoke = static (L, i) => new LuaFunctor(L, i, true, null);
            GRead<lua_CFunction?>._invoke = static (L, i) => lua_tocfunction(L, i) is var f and not 0 ? Callbacks.Function(f) : null;
        }

        /// <summary>Has no other effect than the one-time set-up.</summary>
        internal static void DoInit() { }
    }
}
