using System;
using System.Globalization;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Text;
using Morvek.Base;
using Morvek.Core;
using Morvek.Generators;
using static NativeLua.LuaDLL;
using Unsafe = System.Runtime.CompilerServices.Unsafe;

namespace NativeLua;

/// <summary>
/// The way of values between managed code and Lua: it pushes and reads them. What scripts bind, how their files are found and their errors reported,
/// are classes of their own (Binding, Scripts/Files, Reporting); what others call of these stands here too.
/// </summary>
public static partial class LuaTinker
{
    /// <summary>What the Lua state knows whose scripts run at the moment.</summary>
    internal static Context? CurrentContext { get; set; }

    static Context Current => CurrentContext ?? throw new InvalidOperationException("No Lua state is there.");

    public static TypeHelper _CurrentTypeHelper => Current._typeHelper;
    public static AliasBank _CurrentAliasBank => Current._aliasBank;

    public static int _ClassTypeLuaTableRef
    {
        get => CurrentContext?._classTypeLuaTableRef ?? LUA_NOREF;
        set => Current._classTypeLuaTableRef = value;
    }

    /// <summary>What the collector can be asked for.</summary>
    public enum LUA_GC { Stop, Restart, Collect, Count, Countb, Step, Setpause, Setstepmul, Setmajorinc, IsRunning, Gen, Inc }

    public static int GC(nint L, LUA_GC what, int arg) => lua_gc(L, (int)what, arg);
    public static bool lua_isnone(nint L, int n) => LuaDLL.lua_isnone(L, n);

    /// <inheritdoc cref="AllowedTypes.Add(Type)"/>
    public static void AllowType(Type type) => AllowedTypes.Add(type);
    /// <inheritdoc cref="AllowedTypes.Add(Assembly)"/>
    public static void AllowTypes(Assembly module) => AllowedTypes.Add(module);

    public static string ROOT => ScriptPaths.ROOT;
    public static string INSTALLED_ROOT => ScriptPaths.INSTALLED_ROOT;
    public static string LOCAL_ROOT => ScriptPaths.LOCAL_ROOT;
    public static string GetFullPath(string filename, string? root = null) => ScriptPaths.GetFullPath(filename, root);
    public static string GetLocalPath(string filename, string? root = null) => ScriptPaths.GetLocalPath(filename, root);
    public static bool FileReadable(string filename, string? root = null) => ScriptPaths.FileReadable(filename, root);
    public static bool FileReadable(StringBuilder filename, string? root = null) => ScriptPaths.FileReadable(filename, root);
    public static bool PackageFileReadable(string filename, string? root = null) => ScriptPaths.PackageFileReadable(filename, root);

    public static string FixSourceFileName(string fileName, out bool fromBin, string? root = null, bool fileIsMandatory = false) =>
        ScriptPaths.FixSourceFileName(fileName, out fromBin, root, fileIsMandatory);

    public static string FixSourcePackageFileName(string fileName, out bool fromBin, string? root = null, bool fileIsMandatory = false) =>
        ScriptPaths.FixSourcePackageFileName(fileName, out fromBin, root, fileIsMandatory);

    /// <inheritdoc cref="ScriptLoading.AddLoader"/>
    public static bool AddLoader(nint L, lua_CFunction loader) => ScriptLoading.AddLoader(L, loader);

    public static lua_CFunction ReportRunTimeError => LuaErrors.ReportRunTimeError;
    public static lua_CFunction ReportCompileError => LuaErrors.ReportCompileError;
    /// <inheritdoc cref="LuaErrors.traceback"/>
    public static lua_CFunction traceback => LuaErrors.traceback;
    /// <inheritdoc cref="LuaErrors.OnError"/>
    public static lua_CFunction OnError => LuaErrors.OnError;
    public static string DumpStack(nint L, bool print) => LuaDiagnostics.DumpStack(L, print);
    public static void PrintLuaStackTop(nint L) => LuaDiagnostics.PrintLuaStackTop(L);
    public static void CallStack(nint L, int n = 0) => LuaDiagnostics.CallStack(L, n);
    public static string GetCallStackInfo(nint L, int n = 0) => LuaDiagnostics.GetCallStackInfo(L, n);
    /// <inheritdoc cref="LuaDiagnostics.GetStackTop"/>
    public static int GetStackTop(nint L = 0) => LuaDiagnostics.GetStackTop(L);
    /// <inheritdoc cref="LuaDiagnostics.GetStackTop"/>
    public static void SetStackTop(int top, nint L = 0) => LuaDiagnostics.SetStackTop(top, L);

    // Logging. The typed forms write the same entries as the others without boxing.

    public static void LogError(string? s) => ULogFile.Shared.instance.LogError(s);

    public static void LogError(string? format, params object?[]? args) => ULogFile.Shared.instance.LogError(format, args);

    public static void LogError<T>(T o) => ULogFile.Shared.instance.LogError(o);

    [Overloads(5)]
    public static void LogError<T1>(string? format, T1 arg1) => ULogFile.Shared.instance.LogError(format, arg1);

    public static void Print(string? s) => UDebug.Print(s);

    public static void Print(string? format, params object?[]? args) => UDebug.Print(format, args);

    public static void Print<T>(T s) => UDebug.Print(s);

    [Overloads(3)]
    public static void Print<T1>(string? format, T1 arg1) => UDebug.Print(format, arg1);

    // Kept for callers; they have no effect.
    public static void Log(string? format, params object?[]? args) { }

    public static void Log<T>(T o) { }

    [Overloads(5)]
    public static void Log<T1>(string? format, T1 arg1) { }

    public static void Assert(bool cond, string? msg = null) { }

    // Arguments and results of bound members. The rules are those of ReadObjectAsType and PushObject, but the types that scripts pass most are not
    // boxed.

    internal static T? ReadArgument<T>(nint L, int index)
    {
        int luaType = ToValue(L, index, out double number);
        if (luaType == LUA_TNUMBER && (typeof(T) == typeof(int) || typeof(T) == typeof(float) || typeof(T) == typeof(double))
            || luaType == LUA_TBOOLEAN && typeof(T) == typeof(bool)
            || luaType == LUA_TSTRING && typeof(T) == typeof(string))
        {
            if (Hooks.FP_ReadObject.Count > 0 && Hooks.Read(L, index, luaType, typeof(T)) is { } read) return Cast<T>(read);
            if (typeof(T) == typeof(int)) return (T)(object)(int)number;
            if (typeof(T) == typeof(float)) return (T)(object)(float)number;
            if (typeof(T) == typeof(double)) return (T)(object)number;
            if (typeof(T) == typeof(bool)) return (T)(object)(number != 0);
            return (T)(object)lua_tostring(L, index);
        }
        if (typeof(T).IsValueType && luaType == LUA_TUSERDATA && Hooks.Read(L, index, luaType, typeof(T)) == null && lua_toobject(L, index) is T own)
            return own;
        // What cannot be read ends the call: zeros or nothing in its place would be a value that nobody has given.
        if (ReadAsType(L, typeof(T), index) is { } value) return Cast<T>(value);
        if (luaType == LUA_TTABLE && typeof(T) != typeof(object)) throw new InvalidCastException($"A table is no {typeof(T).Name}.");
        return default;
    }

    /// <summary>A new value for a member. Where nil is none, it mostly comes from a misspelt name.</summary>
    internal static T? ReadNewValue<T>(nint L, int index)
    {
        bool isMissing = default(T) != null && typeof(T) != typeof(bool) && ToValue(L, index, out _) == LUA_TNIL;
        return isMissing ? throw new InvalidCastException($"nil is no {typeof(T).Name}.") : ReadArgument<T>(L, index);
    }

    /// <summary>
    /// An argument that the script leaves out has the method's default. nil counts as left out too, unless it is a value of that type: no object, or false.
    /// </summary>
    internal static T? ReadOptionalArgument<T>(nint L, int index, T? fallback)
    {
        int luaType = lua_type(L, index);
        bool isLeftOut = luaType == LUA_TNONE || luaType == LUA_TNIL && default(T) != null && typeof(T) != typeof(bool);
        return isLeftOut ? fallback : ReadArgument<T>(L, index);
    }

    /// <summary>Numbers of the smaller types are objects in Lua, and fit members of the greater ones.</summary>
    static T Cast<T>(object value) =>
        value is T || !typeof(T).IsPrimitive ? (T)value : (T)Convert.ChangeType(value, typeof(T), CultureInfo.InvariantCulture);

    internal static void PushResult<T>(nint L, T value)
    {
        if (Hooks.FP_PushObject.Count > 0) PushObject(L, value);
        else if (typeof(T) == typeof(int)) lua_pushinteger(L, Unsafe.As<T, int>(ref value));
        else if (typeof(T) == typeof(bool)) lua_pushboolean(L, Unsafe.As<T, bool>(ref value));
        else if (typeof(T) == typeof(float)) lua_pushnumber(L, Unsafe.As<T, float>(ref value));
        else if (typeof(T) == typeof(double)) lua_pushnumber(L, Unsafe.As<T, double>(ref value));
        else PushValue(L, value);
    }

    // Pushing. Each function pushes exactly one value.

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

    /// <summary>The value as the wanted type. What cannot be one is logged and gives null.</summary>
    public static object? ReadObjectAsType(nint L, Type type, int index)
    {
        try
        {
            return ReadAsType(L, type, index);
        }
        catch (Exception e)
        {
            return Failed(L, e);
        }
    }

    /// <summary>What cannot be one throws, but for a table, which gives null.</summary>
    static object? ReadAsType(nint L, Type type, int index)
    {
        int luaType = lua_type(L, index);
        if (Hooks.Read(L, index, luaType, type) is { } read) return read;
        type = Nullable.GetUnderlyingType(type) ?? type;
        return luaType switch
        {
            LUA_TBOOLEAN => ToType(lua_toboolean(L, index), type),
            LUA_TNUMBER => ReadNumber(lua_tonumber(L, index), type),
            LUA_TSTRING => ToType(lua_tostring(L, index), type),
            LUA_TTABLE => type == typeof(Table) ? new Table(L, index) : type == typeof(LuaTable) ? new LuaTable(L, index, false) : null,
            _ => ReadOther(L, index, luaType),
        };
    }

    /// <summary>The value as what it is in Lua; a whole number that fits is an int.</summary>
    public static object? ReadObjectAsLuaType(nint L, int index)
    {
        int luaType = lua_type(L, index);
        if (Hooks.Read(L, index, luaType, null) is { } read) return read;
        try
        {
            switch (luaType)
            {
                case LUA_TBOOLEAN: return lua_toboolean(L, index);
                case LUA_TNUMBER:
                    return ReadNumber(lua_tonumber(L, index));
                case LUA_TSTRING: return lua_tostring(L, index);
                case LUA_TTABLE: return new Table(L, index);
                default: return ReadOther(L, index, luaType);
            }
        }
        catch (Exception e)
        {
            return Failed(L, e);
        }
    }

    static object? ReadOther(nint L, int index, int luaType)
    {
        switch (luaType)
        {
            case LUA_TLIGHTUSERDATA: return lua_touserdata(L, index);
            case LUA_TFUNCTION: return new LuaFunctor(L, index, false, null);
            case LUA_TUSERDATA:
                object o = lua_toobject(L, index) ?? throw new InvalidOperationException("The userdata holds no object.");
                return o.Equals(null) ? null : RuntimeHelpers.GetObjectValue(o);   // the script may change its own later
            default: return null;
        }
    }

    static object ToType(object value, Type type) =>
        type.IsInstanceOfType(value) ? value : Convert.ChangeType(value, type, CultureInfo.InvariantCulture);

    static object ReadNumber(double number, Type type)
    {
        int integer = (int)number;   // toward zero, and no further than the limits of 32 bits
        if (type.IsEnum) return Enum.ToObject(type, integer);
        return Type.GetTypeCode(type) switch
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
            _ => type.IsInstanceOfType(number) ? ReadNumber(number) : throw new InvalidCastException($"The number {number} is no {type.Name}."),
        };
    }

    /// <summary>A whole number that fits is an int.</summary>
    static object ReadNumber(double number) => number == (int)number ? (object)(int)number : number;

    static ulong ToUInt64(double number) => number < 0 ? (ulong)(long)number : (ulong)number;

    static object? Failed(nint L, Exception e)
    {
        LuaErrors.Report($"ReadObjectAsType failed: {LuaDiagnostics.Place(L)}{e.Message}");
        LuaErrors.Report("ReadObjectAsType failed");
        return null;
    }

    /// <summary>The object of a userdata. Anything else is an error of the script.</summary>
    public static void ReadObject(nint L, int index, out object? value)
    {
        value = lua_toobject(L, index);
        if (value == null && lua_type(L, index) != LUA_TUSERDATA) throw new LuaException("no class at first argument. (forgot ':' expression ?)");
    }

    // Reading by type. None of these fails, or takes the value from the stack.

    public static void Read(nint L, int index, out bool value) => value = lua_toboolean(L, index);
    public static void Read(nint L, int index, out char value) => value = (char)lua_tounsigned(L, index);
    public static void Read(nint L, int index, out byte value) => value = (byte)lua_tounsigned(L, index);
    public static void Read(nint L, int index, out sbyte value) => value = (sbyte)lua_tointeger(L, index);
    public static void Read(nint L, int index, out short value) => value = (short)lua_tointeger(L, index);
    public static void Read(nint L, int index, out ushort value) => value = (ushort)lua_tounsigned(L, index);
    public static void Read(nint L, int index, out int value) => value = lua_tointeger(L, index);
    public static void Read(nint L, int index, out uint value) => value = lua_tounsigned(L, index);
    public static void Read(nint L, int index, out long value) => value = lua_tointeger64(L, index);
    public static void Read(nint L, int index, out ulong value) => value = ToUInt64(lua_tonumber(L, index));
    public static void Read(nint L, int index, out string value) => value = lua_tostring(L, index);
    public static void Read(nint L, int index, out float value) => value = (float)lua_tonumber(L, index);
    public static void Read(nint L, int index, out double value) => value = lua_tonumber(L, index);
    public static void Read(nint L, int index, out nint value) => value = lua_touserdata(L, index);
    public static void Read(nint L, int index, out Table value) => value = new Table(L, index);
    public static void Read(nint L, int index, out LuaTable value) => value = new LuaTable(L, index, false);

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
}
