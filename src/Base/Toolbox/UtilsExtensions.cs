using System;
using System.Reflection;

namespace Morvek.Base;

/// <summary>
/// The program's code modules by number or name, for callers that cannot link to them. Modules that are loaded while the program runs are
/// found from then on. Any thread.
/// </summary>
public static partial class UtilsExtensions
{
    static readonly Assembly?[] _AssemblyCache = new Assembly?[(int)AssemblyID._Count];

    /// <summary>The first loaded module of the name.</summary>
    public static Assembly? FindAssembly(string? name, bool ignoreCase = false)
    {
        if (string.IsNullOrEmpty(name)) return null;
        StringComparison comparison = ignoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal;
        return Array.Find(AppDomain.CurrentDomain.GetAssemblies(), module => name.Equals(module.GetName().Name, comparison));
    }

    /// <summary>Only for names of the program's own modules.</summary>
    public static Assembly? GetAssemblyFromName(string? name) => GetAssembly((AssemblyID)Math.Max(0, Array.IndexOf(_AssemblyIDNames, name)));

    public static Assembly? GetAssembly(AssemblyID assembly)
    {
        if (assembly is <= AssemblyID.Unknown or >= AssemblyID._Count) return null;
        ref Assembly? cached = ref _AssemblyCache[(int)assembly];
        return cached ??= FindAssembly(IDToName(assembly));
    }

    /// <summary>"" for a number without a module.</summary>
    public static string IDToName(AssemblyID assembly) => assembly is > AssemblyID.Unknown and < AssemblyID._Count ? _AssemblyIDNames[(int)assembly] : "";

    public static Type? FindType(this Utils.Extensions ext, string typeName, AssemblyID assembly) =>
        GetAssembly(assembly) is { } module ? Utils.FindTypeInAssembly(typeName, module) : null;

    /// <summary>The modules are tried in order, here and below.</summary>
    public static Type? FindType(this Utils.Extensions ext, string typeName, AssemblyID assembly1, AssemblyID assembly2) =>
        ext.FindType(typeName, assembly1) ?? ext.FindType(typeName, assembly2);

    public static Type? FindType(this Utils.Extensions ext, string typeName, AssemblyID assembly1, AssemblyID assembly2, AssemblyID assembly3) =>
        ext.FindType(typeName, assembly1, assembly2) ?? ext.FindType(typeName, assembly3);

    /// <summary>Null, with a note in the log, when there is no such type or method.</summary>
    public static object? RflxStaticCall(this Utils.Extensions ext, string typeName, string methodName, AssemblyID assembly) =>
        Utils.RflxStaticCall(ext.FindType(typeName, assembly), methodName);

    public static object? RflxStaticCall(this Utils.Extensions ext, string typeName, string methodName, object? arg, AssemblyID assembly)
    {
        using GlobalBufferManager.TempArray arguments = GlobalBufferManager.MakeTempArray(arg);
        return Utils.RflxStaticCall(ext.FindType(typeName, assembly), methodName, arguments);
    }

    public static object? RflxStaticCall(this Utils.Extensions ext, string typeName, string methodName, object? arg1, object? arg2, AssemblyID assembly)
    {
        using GlobalBufferManager.TempArray arguments = GlobalBufferManager.MakeTempArray(arg1, arg2);
        return Utils.RflxStaticCall(ext.FindType(typeName, assembly), methodName, arguments);
    }
}
