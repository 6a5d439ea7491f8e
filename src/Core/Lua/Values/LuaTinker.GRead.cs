/*
 * Chooses how to read a stack value from the static type T. GReadInit gives the listed types a
 * reader when the first GRead<T> is used, and Invoke calls it. Without a reader, T is taken as an
 * enumeration or as the type of an object held by a userdata.
 */
using System;
using System.Runtime.CompilerServices;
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
            // The conversion goes through a 32-bit integer, then to the enumeration.
            if (typeof(T).IsEnum) return (T)Enum.ToObject(typeof(T), lua_tointeger(L, index));
            // nil ends here as well, also when T is a class.
            if (!lua_isuserdata(L, index)) throw new LuaException("no class at first argument. (forgot ':' expression ?)");
            // A boxed structure read as object or as an interface is copied, so that the caller
            // does not share the script's box. For a structure T the unboxing already copies. A
            // userdata without an object gives the default.
            return lua_toobject(L, index) is { } o ? (T)(typeof(T).IsValueType ? o : RuntimeHelpers.GetObjectValue(o)) : default;
        }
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
            GRead<long>._invoke = lua_tointeger64;
            // Read as a double, which holds whole numbers exactly only up to 2^53.
            GRead<ulong>._invoke = static (L, i) => ToUInt64(lua_tonumber(L, i));
            GRead<string>._invoke = lua_tostring;
            GRead<float>._invoke = static (L, i) => (float)lua_tonumber(L, i);
            GRead<double>._invoke = lua_tonumber;
            GRead<Table>._invoke = static (L, i) => new Table(L, i);
            GRead<LuaTable>._invoke = static (L, i) => new LuaTable(L, i, false);
            GRead<LuaFunctor>._invoke = static (L, i) => new LuaFunctor(L, i, false, null);
            // lua_tocfunction gives 0 for anything but a C function, and the result is then null.
            GRead<lua_CFunction?>._invoke = static (L, i) => lua_tocfunction(L, i) is var f and not 0 ? LuaCallbacks.Function(f) : null;
        }

        /// <summary>Has no other effect than the one-time set-up.</summary>
        internal static void DoInit() { }
    }
}
