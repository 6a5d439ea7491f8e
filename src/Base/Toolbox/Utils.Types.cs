using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.IO;
using System.Reflection;

namespace Morvek.Base;

/// <remarks>
/// Types are found by full name among the loaded modules. A name may hold alternatives, "A|B", of which the first one found
/// counts, and the wildcards '*' and '?'.
/// </remarks>
partial class Utils
{
    /// <summary>Answers a search by returning true, also when it found no type.</summary>
    public delegate (bool answered, Type? type) FindTypeHook(string typeName, string? assemblyName);

    /// <inheritdoc cref="FindTypeHook"/>
    public delegate (bool answered, Type? type) FindTypeInAssemblyHook(string typeName, Assembly? assembly);

    static readonly ConcurrentDictionary<Type, Type[]> _typeGenericArgumentsLookup = new();

    /// <summary>What callers name as one module may be split into several.</summary>
    static readonly Dictionary<string, string> __FindType_AssemblyNameReplacement = new()
    {
        ["Engine.Editor"] = "Engine.Editor.CoreModule|Engine.Editor",
        ["Engine"] = "Engine.CoreModule|Engine",
    };

    /// <summary>Asked in order before the search; the built-in resolver comes first and answers everything.</summary>
    public static event FindTypeHook? findTypeHook = _FindType;

    public static event FindTypeInAssemblyHook? findTypeInAssemblyHook;

    /// <summary>Finds a type in the modules of a name, or in all when there is none.</summary>
    public static Type? FindType(string typeName, string? assemblyName = null)
    {
        if (typeName == "") return null;
        foreach (FindTypeHook hook in Delegate.EnumerateInvocationList(findTypeHook))
        {
            (bool answered, Type? type) = PRCall(hook.Invoke, typeName, assemblyName, default);
            if (answered) return type;
        }
        return SearchModules(typeName, assemblyName);
    }

    /// <summary>Finds a type in one module; without a module only where no search is needed.</summary>
    public static Type? FindTypeInAssembly(string typeName, Assembly? assembly = null)
    {
        if (typeName == "") return null;
        foreach (FindTypeInAssemblyHook hook in Delegate.EnumerateInvocationList(findTypeInAssemblyHook))
        {
            (bool answered, Type? type) = PRCall(hook.Invoke, typeName, assembly, default);
            if (answered) return type;
        }
        using GlobalBuffer<string> names = Alternatives(typeName);
        foreach (string name in names)
            if ((assembly == null ? QuickFind(name) : FindIn(assembly, name)) is { } found) return found;
        return null;
    }

    public static Type? FindTypeInAssembly(string typeName, Assembly? assembly1, Assembly? assembly2) =>
        FindTypeInAssembly(typeName, assembly1) ?? (assembly2 == assembly1 ? null : FindTypeInAssembly(typeName, assembly2));

    public static Type? FindTypeInAssembly(string typeName, Assembly? assembly1, Assembly? assembly2, Assembly? assembly3) =>
        FindTypeInAssembly(typeName, assembly1, assembly2) ?? (assembly3 == assembly2 ? null : FindTypeInAssembly(typeName, assembly3));

    /// <summary>The name without namespace and enclosing type; a generic type's keeps its `n.</summary>
    public static string? GetTypeName(Type? type) => type?.Name;

    /// <summary>The type's generic arguments in a shared array, which callers must not change.</summary>
    public static Type[]? GetGenericArgumentsFromCache(Type? type) =>
        type == null ? null : _typeGenericArgumentsLookup.GetOrAdd(type, static type => type.GetGenericArguments());

    static (bool, Type?) _FindType(string typeName, string? assemblyName)
    {
        if (assemblyName != null && __FindType_AssemblyNameReplacement.TryGetValue(assemblyName, out string? modules)) assemblyName = modules;
        return (true, SearchModules(typeName, assemblyName));
    }

    static Type? SearchModules(string typeName, string? assemblyName)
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

    static Type? Scan(string name, string module)
    {
        foreach (Assembly assembly in AppDomain.CurrentDomain.GetAssemblies())
            if ((module == "" || assembly.GetName().Name == module) && FindIn(assembly, name) is { } found) return found;
        return null;
    }

    static Type? FindIn(Assembly assembly, string name)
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
