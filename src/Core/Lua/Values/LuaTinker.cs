using System;
using System.Reflection;
using System.Text;
using Morvek.Core;
using static NativeLua.LuaDLL;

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
    public static bool FileReadable(StringBuilder filename, string? root = null) => ScriptPaths.FileReadable(filename, root);
    public static bool PackageFileReadable(string filename, string? root = null) => ScriptPaths.PackageFileReadable(filename, root);

    public static string FixSourceFileName(string fileName, out bool fromBin, string? root = null, bool fileIsMandatory = false) =>
        ScriptPaths.FixSourceFileName(fileName, out fromBin, root, fileIsMandatory);

    public static string FixSourcePackageFileName(string fileName, out bool fromBin, string? root = null, bool fileIsMandatory = false) =>
        ScriptPaths.FixSourcePackageFileName(fileName, out fromBin, root, fileIsMandatory);

    public static lua_CFunction ReportRunTimeError => LuaErrors.ReportRunTimeError;
    public static lua_CFunction ReportCompileError => LuaErrors.ReportCompileError;
    public static string DumpStack(nint L, bool print) => LuaDiagnostics.DumpStack(L, print);
    public static void PrintLuaStackTop(nint L) => LuaDiagnostics.PrintLuaStackTop(L);
    public static string GetCallStackInfo(nint L, int n = 0) => LuaDiagnostics.GetCallStackInfo(L, n);
}
