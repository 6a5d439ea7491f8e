/*
 * Keeps a table of the program's own modules, indexed by AssemblyID, and finds types and calls
 * static methods in them by name. The table of names is filled once by reflection, pairing each
 * enum member with the constant of the same name in AssemblyNames. A call by number goes through
 * GetAssembly, which searches the loaded modules with FindAssembly and keeps a hit in the shared
 * cache. FindType and RflxStaticCall build on that and hand the work to Utils.
 */
using System;
using System.Linq;
using System.Reflection;

namespace Morvek.Base;

/// <summary>
/// The program's code modules by number or name, for callers that cannot link to them. Modules that are loaded while the program runs are
/// found from then on. Any thread.
/// </summary>
public static class UtilsExtensions
{
    /// <summary>The names of the modules by <see cref="AssemblyID"/>.</summary>
    static readonly string[] s_assemblyNames =
        [.. Enum.GetNames<AssemblyID>().SkipLast(1).Select(static id => (string)typeof(AssemblyNames).GetField(id)!.GetRawConstantValue()!)];

    /// <summary>
    /// One slot for each AssemblyID. Null means not found so far, so a miss is searched again at
    /// the next call, while a hit stays. Threads that meet at an empty slot each search and store
    /// their own result.
    /// </summary>
    static readonly Assembly?[] s_assemblyCache = new Assembly?[(int)AssemblyID._Count];

    /// <summary>The first loaded module of the name.</summary>
    public static Assembly? FindAssembly(string? name, bool ignoreCase = false)
    {
        if (string.IsNullOrEmpty(name)) return null;
        StringComparison comparison = ignoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal;
        return Array.Find(AppDomain.CurrentDomain.GetAssemblies(), module => name.Equals(module.GetName().Name, comparison));
    }

    /// <summary>The loaded module of that name, if it is one of the program's own.</summary>
    public static Assembly? GetAssemblyFromName(string? name) => GetAssembly((AssemblyID)Math.Max(0, Array.IndexOf(s_assemblyNames, name)));

    public static Assembly? GetAssembly(AssemblyID assembly)
    {
        // Only 1 to 22 pass. GetAssemblyFromName turns an unlisted name from index -1 into 0,
        // which ends here.
        if (assembly is <= AssemblyID.Unknown or >= AssemblyID._Count) return null;
        // A reference to the slot, not a copy of it, so that the assignment below fills the array.
        ref Assembly? cached = ref s_assemblyCache[(int)assembly];
        return cached ??= FindAssembly(IDToName(assembly));
    }

    /// <summary>"" for a number without a module.</summary>
    public static string IDToName(AssemblyID assembly) => assembly is > AssemblyID.Unknown and < AssemblyID._Count ? s_assemblyNames[(int)assembly] : "";

    /// <summary>
    /// A module that is not loaded gives null without a search in Utils.
    /// </summary>
    public static Type? FindType(this Utils.Extensions ext, string typeName, AssemblyID assembly) =>
        GetAssembly(assembly) is { } module ? Utils.FindTypeInAssembly(typeName, module) : null;

    /// <summary>Looks into the modules one after the other, in the order given.</summary>
    public static Type? FindType(this Utils.Extensions ext, string typeName, AssemblyID assembly1, AssemblyID assembly2) =>
        ext.FindType(typeName, assembly1) ?? ext.FindType(typeName, assembly2);

    public static Type? FindType(this Utils.Extensions ext, string typeName, AssemblyID assembly1, AssemblyID assembly2, AssemblyID assembly3) =>
        ext.FindType(typeName, assembly1, assembly2) ?? ext.FindType(typeName, assembly3);

    /// <summary>Null, with a note in the log, when there is no such type or method.</summary>
    public static object? RflxStaticCall(this Utils.Extensions ext, string typeName, string methodName, AssemblyID assembly) =>
        ext.RflxStaticCall(typeName, methodName, (object?[]?)null, assembly);

    /// <summary>
    /// The one argument goes into a temporary array, which the using disposes after the call has
    /// returned.
    /// </summary>
    public static object? RflxStaticCall(this Utils.Extensions ext, string typeName, string methodName, object? arg, AssemblyID assembly)
    {
        using GlobalBufferManager.TempArray arguments = GlobalBufferManager.MakeTempArray(arg);
        // The cast picks the private overload, which takes the whole list of arguments.
        return ext.RflxStaticCall(typeName, methodName, (object?[]?)arguments, assembly);
    }

    public static object? RflxStaticCall(this Utils.Extensions ext, string typeName, string methodName, object? arg1, object? arg2, AssemblyID assembly)
    {
        using GlobalBufferManager.TempArray arguments = GlobalBufferManager.MakeTempArray(arg1, arg2);
        return ext.RflxStaticCall(typeName, methodName, (object?[]?)arguments, assembly);
    }

    /// <summary>The call by name tells what is missing.</summary>
    static object? RflxStaticCall(this Utils.Extensions ext, string typeName, string methodName, object?[]? arguments, AssemblyID assembly) =>
        ext.FindType(typeName, assembly) is { } type
            ? Utils.RflxStaticCall(type, methodName, arguments)
            : Utils.RflxStaticCall(typeName, methodName, arguments, IDToName(assembly));

    /// <summary>
    /// The numbers are indexes into the names and the cache, so they must run from 0 without gaps.
    /// A new member goes before _Count and needs a public constant of the same name in
    /// AssemblyNames, or the class fails to initialise.
    /// </summary>
    public enum AssemblyID
    {
        Unknown,
        Assembly_Host_firstpass,
        Assembly_Host,
        Assembly_Host_Editor_firstpass,
        Assembly_Host_Editor,
        Morvek_Base,
        Morvek_Core,
        Morvek_Pylonix,
        Morvek_PylonixEditor,
        Morvek_Core_Extensions,
        Engine_UI,
        Engine_UI_Extensions,
        Engine_UI_Extensions_Editor,
        Plugins_AOT,
        Plugins_AOT_Editor,
        Networker,
        NetProto,
        DBConfig,
        DBConfig_Editor,
        TextDef,
        Game_UI_Extensions,
        Game_Base_AOT,
        Game_Main,
        /// <summary>
        /// Must stay last: its value, 23, is the size of the cache, and its own name is left out of
        /// the table.
        /// </summary>
        _Count,
    }

    /// <summary>
    /// Read by reflection through the member name, since the real name cannot be worked out from
    /// it: Morvek_Core_Extensions stands for "Morvek_Core.Extensions", but Engine_UI_Extensions for
    /// "Engine.UI.Extensions".
    /// </summary>
    public static class AssemblyNames
    {
        public const string
            Unknown = "",
            Assembly_Host_firstpass = "Assembly-Host-firstpass",
            Assembly_Host = "Assembly-Host",
            Assembly_Host_Editor_firstpass = "Assembly-Host-Editor-firstpass",
            Assembly_Host_Editor = "Assembly-Host-Editor",
            Morvek_Base = "Morvek_Base",
            Morvek_Core = "Morvek_Core",
            Morvek_Pylonix = "Morvek_Pylonix",
            Morvek_PylonixEditor = "Morvek_PylonixEditor",
            Morvek_Core_Extensions = "Morvek_Core.Extensions",
            Engine_UI = "Engine.UI",
            Engine_UI_Extensions = "Engine.UI.Extensions",
            Engine_UI_Extensions_Editor = "Engine.UI.Extensions.Editor",
            Plugins_AOT = "Plugins.AOT",
            Plugins_AOT_Editor = "Plugins.AOT.Editor",
            Networker = "Networker",
            NetProto = "NetProto",
            DBConfig = "DBConfig",
            DBConfig_Editor = "DBConfig.Editor",
            TextDef = "TextDef",
            Game_UI_Extensions = "Game.UI.Extensions",
            Game_Base_AOT = "Game.Base.AOT",
            Game_Main = "Game.Main";
    }
}
