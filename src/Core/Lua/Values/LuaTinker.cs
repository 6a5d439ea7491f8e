using System;
using System.Collections.Generic;
using System.Globalization;
using System.Reflection;
using System.Text;
using Morvek.Base;
using Morvek.Core;
using Morvek.Generators;
using static NativeLua.LuaDLL;
using Unsafe = System.Runtime.CompilerServices.Unsafe;

namespace NativeLua;

/// <summary>
/// The way of values between managed code and Lua: its parts push and read them. What scripts bind, and how they are found and reported, are classes of
/// their own (Binding, Scripts/Files, Reporting); what others call of these stands here too.
/// </summary>
public static partial class LuaTinker
{
    /// <summary>What one Lua state knows of managed types.</summary>
    public sealed class Context
    {
        internal readonly TypeHelper _typeHelper = new();
        internal readonly AliasBank _aliasBank = new();

        /// <summary>The metatables of classes by full name. It keeps none of them: the tables of the namespaces do.</summary>
        internal int _classTypeLuaTableRef = LUA_NOREF;

        /// <summary>Gives scripts the library "LuaTinker".</summary>
        public void Initialize(nint L)
        {
            InitClassTypeLuaTable(L);
            luaL_requiref(L, "LuaTinker", BindingLibrary.Open, true);
            lua_pop(L, 1);
        }

        /// <summary>Forgets all classes. Objects that scripts have keep theirs.</summary>
        public void InitClassTypeLuaTable(nint L)
        {
            Close(L);
            PushWeakTable(L);
            _classTypeLuaTableRef = luaL_ref(L, LUA_REGISTRYINDEX);
        }

        public void Close(nint L)
        {
            if (L == 0 || _classTypeLuaTableRef == LUA_NOREF) return;
            luaL_unref(L, LUA_REGISTRYINDEX, _classTypeLuaTableRef);
            _classTypeLuaTableRef = LUA_NOREF;
        }
    }

    /// <summary>That of the state whose scripts run.</summary>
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
    public static string DumpStack(nint L, bool print) => LuaDiagnostics.DumpStack(L, print);
    public static void PrintLuaStackTop(nint L) => LuaDiagnostics.PrintLuaStackTop(L);
    public static void CallStack(nint L, int n = 0) => LuaDiagnostics.CallStack(L, n);
    public static string GetCallStackInfo(nint L, int n = 0) => LuaDiagnostics.GetCallStackInfo(L, n);
    /// <inheritdoc cref="LuaDiagnostics.GetStackTop"/>
    public static int GetStackTop(nint L = 0) => LuaDiagnostics.GetStackTop(L);
    /// <inheritdoc cref="LuaDiagnostics.GetStackTop"/>
    public static void SetStackTop(int top, nint L = 0) => LuaDiagnostics.SetStackTop(top, L);

    /// <summary>Rules for types that the binding does not know; the first that takes a value decides.</summary>
    public static class Hooks
    {
        /// <summary>True: it has pushed one value.</summary>
        public delegate bool PushObject(nint L, object? value);

        /// <summary>Gets the Lua type and the type that is wanted, if any. A value that is null counts as not handled.</summary>
        public delegate (bool handled, object? value) ReadObject(nint L, int index, int luaType, Type? type);

        public static readonly List<PushObject> FP_PushObject = [];
        public static readonly List<ReadObject> FP_ReadObject = [];

        internal static bool Push(nint L, object? value)
        {
            for (int i = 0; i < FP_PushObject.Count; i++)
            {
                try
                {
                    if (FP_PushObject[i](L, value)) return true;
                }
                catch (Exception e)
                {
                    ULogFile.sharedInstance.LogException(e);
                }
            }
            return false;
        }

        internal static object? Read(nint L, int index, int luaType, Type? type)
        {
            for (int i = 0; i < FP_ReadObject.Count; i++)
            {
                try
                {
                    if (FP_ReadObject[i](L, index, luaType, type) is (true, { } value)) return value;
                }
                catch (Exception e)
                {
                    ULogFile.sharedInstance.LogException(e);
                }
            }
            return null;
        }
    }

    // The typed forms write the same entries as the others, but nothing is boxed for them.

    public static void LogError(string? s) => ULogFile.sharedInstance.LogError(s);

    public static void LogError(string? format, params object?[]? args) => ULogFile.sharedInstance.LogError(format, args);

    public static void LogError<T>(T o) => ULogFile.sharedInstance.LogError(o);

    [Overloads(5)]
    public static void LogError<T1>(string? format, T1 arg1) => ULogFile.sharedInstance.LogError(format, arg1);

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

    // The rules are those of ReadObjectAsType and PushObject. What scripts pass most needs no box here.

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
        return ReadObjectAsType(L, typeof(T), index) is { } value ? Cast<T>(value) : default;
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
}
