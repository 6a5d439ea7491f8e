using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using System.IO;
using System.Reflection;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Finds types and members by the names and signatures that scripts write. Types once found are shared by all instances; each
/// instance searches the namespaces that it was given. Main thread only.
/// </summary>
public sealed partial class TypeHelper
{
    static readonly (string Keyword, Type Type)[] s_keywords =
    [
        ("object", typeof(object)), ("void", typeof(void)), ("bool", typeof(bool)), ("char", typeof(char)),
        ("byte", typeof(byte)), ("sbyte", typeof(sbyte)), ("short", typeof(short)), ("ushort", typeof(ushort)),
        ("int", typeof(int)), ("uint", typeof(uint)), ("long", typeof(long)), ("ulong", typeof(ulong)),
        ("float", typeof(float)), ("double", typeof(double)), ("decimal", typeof(decimal)), ("string", typeof(string)),
    ];

    /// <summary>Full names by keyword or alias.</summary>
    static readonly Dictionary<string, string> m_typenameAlias = [];
    static readonly Dictionary<string, Type> m_typeCache = [];
    static TypeHelper? _sharedInstance;

    readonly List<string> m_namespaceList = [];

    static TypeHelper()
    {
        foreach (var (keyword, type) in s_keywords)
        {
            m_typenameAlias.Add(keyword, type.FullName!);
            m_typeCache.Add(keyword, type);
            if (type != typeof(void)) m_typeCache.Add($"{keyword}[]", type.MakeArrayType());
        }
        CacheType(typeof(void), true);
        CacheType<object>(true);
        CacheType<bool>(true);
        CacheType<char>(true);
        CacheType<byte>(true);
        CacheType<sbyte>(true);
        CacheType<short>(true);
        CacheType<ushort>(true);
        CacheType<int>(true);
        CacheType<uint>(true);
        CacheType<long>(true);
        CacheType<ulong>(true);
        CacheType<float>(true);
        CacheType<double>(true);
        CacheType<decimal>(true);
        CacheType<string>(true);
        CacheType(typeof(Dictionary<string, string>), true);
        CacheType(typeof(Dictionary<string, object>), true);
    }

    public TypeHelper() => MarkCharacters();

    /// <summary>For code that has no instance of its own.</summary>
    public static TypeHelper sharedInstance => _sharedInstance ??= new TypeHelper();

    /// <summary>The namespaces to search, in this order.</summary>
    public List<string> namespaceList => m_namespaceList;

    public void AddNamespace(string name)
    {
        if (!m_namespaceList.Contains(name)) m_namespaceList.Add(name);
    }

    public void ClearNamespace() => m_namespaceList.Clear();

    /// <summary>False when the alias is taken.</summary>
    public static bool AddAlias(string alias, Type type) => m_typenameAlias.TryAdd(alias, type.FullName!);

    /// <summary>Lets a type be found by its full name, and by its name in code as well. A name that is taken stays with its type.</summary>
    public static bool CacheType(Type? type, bool withShortName)
    {
        if (type == null) return false;
        Remember(type.FullName!, type, "TypeHelper.CacheType[FullName] failed: {0}, already exists: {1}");
        if (withShortName) Remember(type.ToGenericTypeString(), type, "TypeHelper.CacheType[ShortName] failed: {0}, already exists: {1}");
        return true;
    }

    /// <summary>The type, its array and its list.</summary>
    public static bool CacheType<T>(bool withShortName) =>
        CacheType(typeof(T), withShortName) & CacheType(typeof(T[]), withShortName) & CacheType(typeof(List<T>), withShortName);

    public static bool CacheType(string typeName) => TryFindType(typeName, out _);

    static void Remember(string name, Type type, string complaint)
    {
        if (!m_typeCache.TryAdd(name, type) && m_typeCache[name] != type)
            ULogFile.Shared.instance.LogError(complaint, type.FullName, m_typeCache[name].FullName);
    }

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

    /// <summary>Any name may become a namespace with the next module that is loaded.</summary>
    public static bool IsNamespaceExists(string name) => true;

    /// <summary>Only the direct base counts.</summary>
    public static bool IsBaseOn(Type type, Type parentType) => type.BaseType == parentType;

    public static string ToGenericTypeString(Type type) => Morvek.Base.TypeExtensions.ToGenericTypeString(type);

    public static string LinkNamespace(string[]? parts) => parts == null ? "" : string.Join('.', parts);
    public static string LinkNamespace(List<string>? parts) => parts == null ? "" : string.Join('.', parts);

    /// <summary>Cuts at every dot, also at one inside of generic brackets.</summary>
    /// <param name="namespaces">Null when there is no dot.</param>
    public static string RemoveNamespace(string name, out List<string>? namespaces)
    {
        namespaces = SplitNamespace(name);
        return name[(name.LastIndexOf('.') + 1)..];
    }

    /// <summary>Null for a type without a namespace.</summary>
    public static string[]? GetNamespaceList(Type type) => type.Namespace?.Split('.');

    /// <summary>The parts before the last one, up to the first generic bracket. Null when there are none.</summary>
    public List<string>? GetNamespaceList(string name)
    {
        int end = name.AsSpan().IndexOfAny(m_genericTagChars);
        return SplitNamespace(end < 0 ? name : name[..end]);
    }

    static List<string>? SplitNamespace(string name)
    {
        int last = name.LastIndexOf('.');
        return last < 0 ? null : [.. name[..last].Split('.')];
    }
}
