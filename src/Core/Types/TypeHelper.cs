using System;
using System.Collections.Generic;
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
}
