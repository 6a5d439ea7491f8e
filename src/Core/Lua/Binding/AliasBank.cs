using System.Collections.Generic;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>Other names for classes, each in the namespace of its class.</summary>
public sealed class AliasBank
{
    /// <summary>Names of types by alias, for each namespace.</summary>
    readonly List<Dictionary<string, string>> m_nlist = [];
    readonly Dictionary<string, int> m_bank = [];

    /// <summary>The namespaces that know an alias, in the order in which they got it.</summary>
    readonly Dictionary<string, List<string>> m_aliasCache = [];

    /// <summary>False when the name is itself an alias there.</summary>
    public bool Add(string name, string alias, string? nameSpace)
    {
        if (string.IsNullOrEmpty(nameSpace)) nameSpace = ScriptNamespaces.GlobalNamespace;
        if (!m_bank.TryGetValue(nameSpace, out int index))
        {
            m_bank[nameSpace] = index = m_nlist.Count;
            m_nlist.Add([]);
        }
        if (m_nlist[index].ContainsKey(name))
        {
            LogError("add alias \"{0}\" for \"{1}\" under namespace \"{2}\" failed!", alias, name, nameSpace);
            return false;
        }
        m_nlist[index][alias] = name;
        if (!m_aliasCache.TryGetValue(alias, out List<string>? namespaces)) m_aliasCache[alias] = namespaces = [];
        namespaces.Add(nameSpace);
        return true;
    }

    public string? Get(string? nameSpace, string alias) =>
        m_bank.TryGetValue(string.IsNullOrEmpty(nameSpace) ? ScriptNamespaces.GlobalNamespace : nameSpace, out int index)
            ? m_nlist[index].GetValueOrDefault(alias)
            : null;

    /// <summary>The first of the namespaces that knows the alias decides; without a list, all that have it are asked.</summary>
    public string? Get(string alias, out string nameSpace, List<string>? namespaceList)
    {
        nameSpace = "";
        if (!m_aliasCache.TryGetValue(alias, out List<string>? known)) return null;
        string? found = null;
        foreach (string candidate in namespaceList ?? known)
        {
            if (Get(candidate, alias) is not { } name || candidate == nameSpace) continue;
            if (found != null)
            {
                LogError("alias: \"{0}\" is ambiguous, multi-alias found!", alias);
                break;
            }
            (found, nameSpace) = (name, candidate);
        }
        return found;
    }

    public bool IsAliasName(string name) => m_aliasCache.ContainsKey(name);
}
