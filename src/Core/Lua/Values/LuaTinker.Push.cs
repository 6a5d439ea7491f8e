using System;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

// Each pushes exactly one value.
partial class LuaTinker
{
    /// <summary>Pushes by the value's own type. What Lua has no form for becomes the object's userdata.</summary>
    public static void PushObject(nint L, object? value)
    {
        if (Hooks.Push(L, value)) return;
        switch (value)
        {
            case null: lua_pushnil(L); break;
            case int n: lua_pushinteger(L, n); break;
            case bool b: lua_pushboolean(L, b); break;
            case string s: lua_pushstring(L, s); break;
            case float n: lua_pushnumber(L, n); break;
            case uint n: lua_pushunsigned(L, n); break;
            case double n: lua_pushnumber(L, n); break;
            case Enum e: lua_pushinteger(L, ToInt32(e)); break;
            case short n: lua_pushinteger(L, n); break;
            case ushort n: lua_pushinteger(L, n); break;
            case long n: lua_pushinteger64(L, n); break;
            case ulong n: Push(L, n); break;
            case Table table: Push(L, table); break;
            case LuaTable table: Push(L, table); break;
            default: lua_pushobject(L, value); break;
        }
    }

    /// <summary>The low 32 bits: an enumeration can have greater values than its number in Lua.</summary>
    static int ToInt32(Enum e) => e.GetTypeCode() == TypeCode.UInt64 ? (int)Convert.ToUInt64(e) : (int)Convert.ToInt64(e);

    /// <summary>The text with one character for each byte of its UTF-8.</summary>
    public static string ToNative_UTF8(string? text) => StringUtils.EncodeToUtf8(text);

    public static void Push(nint L, bool value) => lua_pushboolean(L, value);
    public static void Push(nint L, char value) => lua_pushunsigned(L, value);
    public static void Push(nint L, byte value) => lua_pushinteger(L, value);
    public static void Push(nint L, sbyte value) => lua_pushinteger(L, value);
    public static void Push(nint L, short value) => lua_pushinteger(L, value);
    public static void Push(nint L, ushort value) => lua_pushunsigned(L, value);
    public static void Push(nint L, int value) => lua_pushinteger(L, value);
    public static void Push(nint L, uint value) => lua_pushunsigned(L, value);
    public static void Push(nint L, long value) => lua_pushinteger64(L, value);

    /// <summary>A number, as no integer of Lua holds the greatest values.</summary>
    public static void Push(nint L, ulong value) => lua_pushnumber(L, value);

    public static void Push(nint L, string? value) => lua_pushstring(L, value);
    public static void Push(nint L, float value) => lua_pushnumber(L, value);
    public static void Push(nint L, double value) => lua_pushnumber(L, value);
    public static void Push(nint L, nint value) => lua_pushlightuserdata(L, value);

    /// <summary>The table again; nil when it has left the stack.</summary>
    public static void Push(nint L, Table value)
    {
        int index = value.index;
        if (index == 0) lua_pushnil(L);
        else lua_pushvalue(value.L, index);
        if (index != 0 && value.L != L) lua_xmove(value.L, L, 1);
    }

    public static void Push(nint L, lua_CFunction value) => lua_pushcfunction(L, value);

    /// <summary>nil for a handle that holds nothing or belongs to another state.</summary>
    public static void Push(nint L, LuaTable? value)
    {
        if (value == null) lua_pushnil(L);
        else value.Push(L);
    }

    /// <inheritdoc cref="Push(nint, LuaTable?)"/>
    public static void Push(nint L, LuaFunctor? value)
    {
        if (value == null) lua_pushnil(L);
        else value.Push(L);
    }

    /// <summary>Pushes the object's one userdata, or nil.</summary>
    public static void lua_pushobject(nint L, object? o) => ObjectCache.Get(L).PushObject(L, o, ClassTables.PushMeta, _ClassTypeLuaTableRef);

    /// <summary>Pushes a value that has no function of its own in <see cref="GPush{T}"/>.</summary>
    internal static void PushValue<T>(nint L, T value)
    {
        if (ValueKind<T>.IsStructure && Hooks.FP_PushObject.Count == 0)
            ObjectCache.Get(L).PushValue(L, value!, ClassTables.PushMeta, _ClassTypeLuaTableRef);
        else PushObject(L, value);
    }

    static class ValueKind<T>
    {
        /// <summary>Whether its values become userdata, each its own.</summary>
        internal static readonly bool IsStructure =
            default(T) != null && !typeof(T).IsPrimitive && !typeof(T).IsEnum && typeof(T) != typeof(Table);
    }

    public static object? lua_toobject(nint L, int index) => HostHandles.FindOwned(ToHandle(L, index), out _);

    /// <summary>Pushes a value by its static type, without boxing. Other types than the listed ones become userdata.</summary>
    public static class GPush<T>
    {
        internal static Action<nint, T>? _invoke;

        static GPush() => GPushInit.DoInit();

        public static void Invoke(nint L, T value)
        {
            if (_invoke is { } push) push(L, value);
            else if (typeof(T).IsValueType) PushValue(L, value);
            else lua_pushobject(L, value);
        }
    }

    internal static class GPushInit
    {
        static GPushInit()
        {
            GPush<bool>._invoke = Push;
            GPush<char>._invoke = Push;
            GPush<byte>._invoke = Push;
            GPush<sbyte>._invoke = Push;
            GPush<short>._invoke = Push;
            GPush<ushort>._invoke = Push;
            GPush<int>._invoke = Push;
            GPush<uint>._invoke = Push;
            GPush<long>._invoke = Push;
            GPush<ulong>._invoke = Push;
            GPush<string?>._invoke = Push;
            GPush<float>._invoke = Push;
            GPush<double>._invoke = Push;
            GPush<nint>._invoke = Push;
            GPush<Table>._invoke = Push;
            GPush<lua_CFunction>._invoke = Push;
            GPush<LuaFunctor?>._invoke = Push;
            GPush<LuaTable?>._invoke = Push;
        }

        /// <summary>Has no other effect than the one-time set-up.</summary>
        internal static void DoInit() { }
    }
}
