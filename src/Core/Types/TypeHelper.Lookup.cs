using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using System.IO;
using System.Reflection;

namespace Morvek.Core;

partial class TypeHelper
{
    /// <summary>Knows the name of a type with or without its assembly, in every assembly that is loaded.</summary>
    public static Type? GetType(string? name)
    {
        if (string.IsNullOrEmpty(name) || IsTooLong(name)) return null;
        try
        {
            return Type.GetType(name, FindLoaded, null, false) ?? FindEverywhere(name);
        }
        catch (Exception e) when (e is ArgumentException or TypeLoadException or IOException or BadImageFormatException)
        {
            // A text that cannot be a name at all.
            return null;
        }
    }

    // The platform itself would remember a failed search, and miss a module that is loaded later.
    static Assembly? FindLoaded(AssemblyName name) =>
        Array.Find(AppDomain.CurrentDomain.GetAssemblies(), assembly => AssemblyName.ReferenceMatchesDefinition(name, assembly.GetName()));

    // Asking every assembly takes some microseconds; a table of all their types takes a tenth of a second to fill.
    static Type? FindEverywhere(string name)
    {
        foreach (Assembly assembly in AppDomain.CurrentDomain.GetAssemblies())
        {
            if (assembly.GetType(name) is { } type) return type;
        }
        return null;
    }

    public static bool TryFindType(string typeName, [NotNullWhen(true)] out Type? type)
    {
        if (m_typeCache.TryGetValue(typeName, out type)) return true;
        type = GetType(typeName);
        return CacheType(type, false);
    }

    /// <summary>A keyword, an alias, a full name, or a name in one of the given namespaces or of this instance's own.</summary>
    public Type? FindType(string? typeName, List<string>? namespaceList = null)
    {
        if (string.IsNullOrEmpty(typeName)) return null;
        if (m_typeCache.TryGetValue(typeName, out Type? type)) return type;
        if (m_typenameAlias.TryGetValue(typeName, out string? fullName))
        {
            typeName = fullName;
            if (m_typeCache.TryGetValue(typeName, out type)) return type;
        }
        return GetType(typeName) ?? FindIn(namespaceList, typeName) ?? FindIn(m_namespaceList, typeName);
    }

    static Type? FindIn(List<string>? namespaces, string typeName)
    {
        if (namespaces == null) return null;
        foreach (string space in namespaces)
        {
            if (TryFindType($"{space}.{typeName}", out Type? type)) return type;
        }
        return null;
    }
}
