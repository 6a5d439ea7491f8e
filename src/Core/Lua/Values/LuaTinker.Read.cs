/*
 * Converts values on the Lua stack to managed ones, either boxed, by a Type known at run time, or
 * by a static type. ReadObjectAsType and ReadObjectAsLuaType ask the hooks first and then choose
 * by the Lua type; a conversion that throws ends in Failed, which logs and gives null. The static
 * way goes through GRead<T>, whose readers GReadInit sets up; it asks no hooks and lets exceptions
 * through to the caller. Pop reads that way and then removes the value.
 */
using System;
using System.Globalization;
using System.Runtime.CompilerServices;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>The value as the wanted type. What cannot be one is logged and gives null.</summary>
    public static object? ReadObjectAsType(nint L, Type type, int index)
    {
        int luaType = lua_type(L, index);
        // A hook that yields null counts as not having answered, so the ordinary rules follow.
        if (Hooks.Read(L, index, luaType, type) is { } read) return read;
        try
        {
            switch (luaType)
            {
                // true wanted as an int becomes 1, through Convert.
                case LUA_TBOOLEAN: return ToType(lua_toboolean(L, index), type);
                // ReadNumber gives null for a type that no number fits; this is logged here, as
                // nothing was thrown.
                case LUA_TNUMBER: return ReadNumber(lua_tonumber(L, index), type) ?? Failed();
                // "12" becomes 12 for an int, while "abc" throws in Convert and ends in the catch
                // below.
                case LUA_TSTRING: return ToType(lua_tostring(L, index), type);
                case LUA_TTABLE when type == typeof(Table): return new Table(L, index);
                // A table wanted as any other type gives null without an entry in the log.
                case LUA_TTABLE: return type == typeof(LuaTable) ? new LuaTable(L, index, true) : null;
                // The wanted type is not checked for these: the object of a userdata comes back as
                // it is, and the caller has to cast it.
                default: return ReadOther(L, index, luaType);
            }
        }
        catch (Exception e)
        {
            return Failed(e);
        }
    }

    /// <summary>The value as what it is in Lua; a whole number that fits is an int.</summary>
    public static object? ReadObjectAsLuaType(nint L, int index)
    {
        int luaType = lua_type(L, index);
        // No type is wanted here, so the hooks get null for it.
        if (Hooks.Read(L, index, luaType, null) is { } read) return read;
        try
        {
            switch (luaType)
            {
                case LUA_TBOOLEAN: return lua_toboolean(L, index);
                case LUA_TNUMBER:
                    // 3.0 becomes the int 3; 3.5 and 3000000000 stay doubles, as they differ from
                    // their value cast to int.
                    return ReadNumber(lua_tonumber(L, index));
                case LUA_TSTRING: return lua_tostring(L, index);
                case LUA_TTABLE: return new Table(L, index);
                default: return ReadOther(L, index, luaType);
            }
        }
        catch (Exception e)
        {
            return Failed(e);
        }
    }

    /// <summary>
    /// Handles the Lua types that both callers treat alike. It may throw, and both call it inside
    /// their try. nil ends in the default case.
    /// </summary>
    static object? ReadOther(nint L, int index, int luaType)
    {
        switch (luaType)
        {
            case LUA_TLIGHTUSERDATA: return lua_touserdata(L, index);
            case LUA_TFUNCTION: return new LuaFunctor(L, index, false, null);
            case LUA_TUSERDATA:
                object o = lua_toobject(L, index) ?? throw new InvalidOperationException("The userdata holds no object.");
                // An object whose Equals claims to equal null is read as null, although the
                // userdata still holds it.
                return o.Equals(null) ? null : RuntimeHelpers.GetObjectValue(o);   // the script may change its own later
            default: return null;
        }
    }

    /// <summary>
    /// A value that already fits is returned unchanged, which also covers object as the wanted
    /// type. Others are converted by the invariant culture, so "1.5" reads the same on each system.
    /// </summary>
    static object ToType(object value, Type type) =>
        type.IsInstanceOfType(value) ? value : Convert.ChangeType(value, type, CultureInfo.InvariantCulture);

    static object? ReadNumber(double number, Type type)
    {
        int integer = (int)number;   // toward zero, and no further than the limits of 32 bits
        // Must come before the switch: the type code of an enumeration is that of its underlying
        // type, and the result would be a plain number.
        if (type.IsEnum) return Enum.ToObject(type, integer);
        // A nullable type is read as the type inside it. The small types go through the 32-bit
        // integer: 65.7 as a char is 65, 'A'. For uint, -1 takes that way and gives 4294967295,
        // while 3000000000 is cast directly, as it is too great for an int. The last case serves
        // object and the like; for other classes it gives null.
        return Type.GetTypeCode(Nullable.GetUnderlyingType(type) ?? type) switch
        {
            TypeCode.Int32 => integer,
            TypeCode.Single => (float)number,
            TypeCode.UInt32 => number < 0 ? (uint)integer : (uint)number,
            TypeCode.Int64 => (long)number,
            TypeCode.UInt64 => ToUInt64(number),
            TypeCode.Int16 => (short)integer,
            TypeCode.UInt16 => (ushort)integer,
            TypeCode.Char => (char)integer,
            TypeCode.Byte => (byte)integer,
            TypeCode.SByte => (sbyte)integer,
            TypeCode.Double => number,
            TypeCode.Decimal => (decimal)number,
            TypeCode.Boolean => number != 0,
            TypeCode.String => number.ToString(CultureInfo.InvariantCulture),
            _ => type.IsInstanceOfType(number) ? ReadNumber(number) : null,
        };
    }

    /// <summary>A whole number that fits is an int.</summary>
    static object ReadNumber(double number) => number == (int)number ? (object)(int)number : number;

    /// <summary>
    /// A negative number goes through long to keep its bits: -1 becomes 18446744073709551615.
    /// Others are cast directly, as 1e19 would not fit a long.
    /// </summary>
    static ulong ToUInt64(double number) => number < 0 ? (ulong)(long)number : (ulong)number;

    /// <summary>
    /// Returns null so that callers can log and leave in one statement. With an exception there are
    /// two entries, the first with its details.
    /// </summary>
    static object? Failed(Exception? e = null)
    {
        if (e != null) LogError("ReadObjectAsType failed: {0}", e);
        LogError("ReadObjectAsType failed");
        return null;
    }

    /// <summary>The object of a userdata. Anything else is an error of the script.</summary>
    public static void ReadObject(nint L, int index, out object? value)
    {
        value = lua_toobject(L, index);
        // A userdata that holds no object gives null without an error; nil, a number or a table
        // throws.
        if (value == null && lua_type(L, index) != LUA_TUSERDATA) throw new LuaException("no class at first argument. (forgot ':' expression ?)");
    }

    // None of these fails or takes the value from the stack.

    public static void Read(nint L, int index, out bool value) => value = lua_toboolean(L, index);
    public static void Read(nint L, int index, out char value) => value = (char)lua_tounsigned(L, index);
    /// <summary>
    /// The smaller types keep only the low bits of the 32-bit number: 300 as a byte is 44.
    /// </summary>
    public static void Read(nint L, int index, out byte value) => value = (byte)lua_tounsigned(L, index);
    public static void Read(nint L, int index, out sbyte value) => value = (sbyte)lua_tointeger(L, index);
    public static void Read(nint L, int index, out short value) => value = (short)lua_tointeger(L, index);
    public static void Read(nint L, int index, out ushort value) => value = (ushort)lua_tounsigned(L, index);
    public static void Read(nint L, int index, out int value) => value = lua_tointeger(L, index);
    public static void Read(nint L, int index, out uint value) => value = lua_tounsigned(L, index);
    public static void Read(nint L, int index, out long value) => value = lua_tointeger64(L, index);
    /// <summary>
    /// Goes through a double, so whole numbers above 2^53 may be rounded.
    /// </summary>
    public static void Read(nint L, int index, out ulong value) => value = ToUInt64(lua_tonumber(L, index));
    public static void Read(nint L, int index, out string value) => value = lua_tostring(L, index);
    public static void Read(nint L, int index, out float value) => value = (float)lua_tonumber(L, index);
    public static void Read(nint L, int index, out double value) => value = lua_tonumber(L, index);
    public static void Read(nint L, int index, out nint value) => value = lua_touserdata(L, index);
    public static void Read(nint L, int index, out Table value) => value = new Table(L, index);
    public static void Read(nint L, int index, out LuaTable value) => value = new LuaTable(L, index, true);

    /// <summary>Reads a value by the static type that is wanted; the stack stays as it is.</summary>
    public static class GRead<T>
    {
        /// <summary>
        /// Null means that T has no reader of its own, and Invoke goes by the kind of T.
        /// </summary>
        internal static Func<nint, int, T>? _invoke;

        /// <summary>
        /// Makes sure that the readers are set before the first Invoke. GReadInit touches
        /// GRead&lt;bool&gt; and the others in turn, but on the same thread the nested DoInit does
        /// not start it again.
        /// </summary>
        static GRead() => GReadInit.DoInit();

        public static T? Invoke(nint L, int index)
        {
            if (_invoke is { } read) return read(L, index);
            if (typeof(T).IsEnum) return (T)Enum.ToObject(typeof(T), lua_tointeger(L, index));
            // Only objects are left at this point, so a number or nil for a class T is an error of
            // the script.
            if (!lua_isuserdata(L, index)) throw new LuaException("no class at first argument. (forgot ':' expression ?)");
            // The cast throws if the object is of another type than T.
            return lua_toobject(L, index) is { } o ? (T)(typeof(T).IsValueType ? o : RuntimeHelpers.GetObjectValue(o)) : default;
        }
    }

    /// <summary>Takes the top value from the stack, also when it cannot be read as that type. An empty stack gives the default.</summary>
    public static T? Pop<T>(nint L, T? defaultVal = default)
    {
        // Checked first because there would be nothing to read at -1 and nothing to remove.
        if (lua_gettop(L) < 1) return defaultVal;
        try
        {
            return GRead<T>.Invoke(L, -1);
        }
        finally
        {
            // Runs also when the read throws, so the stack is one lower in either case.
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
        // null is no T either and gives nil. One value is pushed in each case, which the returned
        // 1 tells Lua as the number of results.
        PushObject(L, obj is T ? obj : null);
        return 1;
    }

    internal static class GReadInit
    {
        static GReadInit()
        {
            // The type of each field picks the fitting overload or lambda; a type missing from
            // this list falls back to the rules in Invoke.
            GRead<bool>._invoke = lua_toboolean;
            GRead<char>._invoke = static (L, i) => (char)lua_tounsigned(L, i);
            GRead<byte>._invoke = static (L, i) => (byte)lua_tounsigned(L, i);
            GRead<sbyte>._invoke = static (L, i) => (sbyte)lua_tointeger(L, i);
            GRead<short>._invoke = static (L, i) => (short)lua_tointeger(L, i);
            GRead<ushort>._invoke = static (L, i) => (ushort)lua_tounsigned(L, i);
            GRead<int>._invoke = lua_tointeger;
            GRead<uint>._invoke = lua_tounsigned;
            GRead<long>._invoke = lua_tointeger64;
            GRead<ulong>._invoke = static (L, i) => ToUInt64(lua_tonumber(L, i));
            GRead<string>._invoke = lua_tostring;
            GRead<float>._invoke = static (L, i) => (float)lua_tonumber(L, i);
            GRead<double>._invoke = lua_tonumber;
            GRead<Table>._invoke = static (L, i) => new Table(L, i);
            GRead<LuaTable>._invoke = static (L, i) => new LuaTable(L, i, false);
            GRead<LuaFunctor>._invoke = static (L, i) => new LuaFunctor(L, i, true, null);
            // A Lua function that is not a C function gives 0 here, and so null.
            GRead<lua_CFunction?>._invoke = static (L, i) => lua_tocfunction(L, i) is var f and not 0 ? Callbacks.Function(f) : null;
        }

        /// <summary>Has no other effect than the one-time set-up.</summary>
        internal static void DoInit() { }
    }
}
