using System;
using System.Collections.Concurrent;
using System.Reflection;

namespace Engine;

/// <summary>Classes by the names that documents use: "Full.Name, Module".</summary>
static class TypeNames
{
    static readonly ConcurrentDictionary<string, Type> s_found = new();

    internal static string Of(Type type) => $"{type.FullName}, {type.Assembly.GetName().Name}";

    /// <summary>
    /// Null when no loaded module has the class. Modules are looked up in the list of those that are there:
    /// the platform would remember a failed search and miss a module that is loaded later.
    /// </summary>
    internal static Type? Find(string name)
    {
        if (s_found.TryGetValue(name, out Type? known)) return known;
        int comma = name.LastIndexOf(',');
        if (comma < 0) return null;
        string module = name[(comma + 1)..].Trim(), type = name[..comma].Trim();
        foreach (Assembly assembly in AppDomain.CurrentDomain.GetAssemblies())
        {
            if (assembly.GetName().Name == module && assembly.GetType(type) is { } found) return s_found.GetOrAdd(name, found);
        }
        return null;
    }
}
