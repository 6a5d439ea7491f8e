using System;
using System.Collections.Generic;
using System.IO;
using System.Reflection;

namespace Morvek.Base;

/// <summary>
/// Finds types by full name among the loaded modules. A name may hold alternatives, "A|B", of which the first one found counts, and the
/// wildcards '*' and '?'.
/// </summary>
static class TypeSearch
{
    /// <summary>What callers name as one module may be split into several.</summary>
    static readonly Dictionary<string, string> s_modules = new()
    {
        ["Engine.Editor"] = "Engine.Editor.CoreModule|Engine.Editor",
        ["Engine"] = "Engine.CoreModule|Engine",
    };

    /// <summary>The names of the modules that a caller means by one name.</summary>
    public static string? ModulesOf(string? name) => name != null && s_modules.TryGetValue(name, out string? modules) ? modules : name;

    /// <summary>Looks in the modules of that name, or in all when there is none.</summary>
    public static Type? Find(string typeName, string? assemblyName)
    {
        using GlobalBuffer<string> modules = Alternatives(assemblyName ?? "");
        using GlobalBuffer<string> names = Alternatives(typeName);
        foreach (string module in modules)
        {
            try
            {
                foreach (string name in names)
                {
                    Type? found = module == "" ? QuickFind(name) : null;
                    found ??= Scan(name, module);
                    if (found != null) return found;
                }
            }
            catch (ReflectionTypeLoadException e)
            {
                foreach (Exception? failure in e.LoaderExceptions) ULogFile.Shared.instance.LogError(failure?.Message);
            }
        }
        return null;
    }

    /// <summary>Looks in one module; without a module only where no search is needed.</summary>
    public static Type? FindIn(Assembly? assembly, string typeName)
    {
        using GlobalBuffer<string> names = Alternatives(typeName);
        foreach (string name in names)
            if ((assembly == null ? QuickFind(name) : FindOneIn(assembly, name)) is { } found) return found;
        return null;
    }

    static Type? Scan(string name, string module)
    {
        foreach (Assembly assembly in AppDomain.CurrentDomain.GetAssemblies())
            if ((module == "" || assembly.GetName().Name == module) && FindOneIn(assembly, name) is { } found) return found;
        return null;
    }

    static Type? FindOneIn(Assembly assembly, string name)
    {
        if (!StringUtils.ContainsWildcardChar(name)) return assembly.GetType(name);
        foreach (Type type in assembly.GetTypes())
            if (StringUtils.MatchWildcard(type.FullName!, name)) return type;
        return null;
    }

    /// <summary>
    /// Looks into this module and the platform's own, and follows a module in the name only to loaded ones: a failed load by the
    /// platform would stay failed after the module has come.
    /// </summary>
    static Type? QuickFind(string name)
    {
        // The platform takes a '*' at the end for a pointer.
        if (StringUtils.ContainsWildcardChar(name)) return null;
        try
        {
            return typeof(Utils).Assembly.GetType(name) ?? Type.GetType(name, static module => UtilsExtensions.FindAssembly(module.Name), null);
        }
        catch (FileLoadException)
        {
            // What stands behind the comma cannot be the name of a module.
            return null;
        }
    }

    static GlobalBuffer<string> Alternatives(string name)
    {
        GlobalBuffer<string> alternatives = GlobalBuffer<string>.Get();
        if (name.IndexOf('|') > 0) StringUtils.Split(alternatives, name, "|", ignoreEmptyEntries: true);
        else alternatives.Add(name);
        return alternatives;
    }
}
