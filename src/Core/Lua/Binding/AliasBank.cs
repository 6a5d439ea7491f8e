using System.Collections.Generic;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>Other names for classes, each in the namespace of its class.</summary>
public sealed class AliasBank
{
    /// <summary>Names of types by alias, for each namespace.</summary>
    readonly List<Dictionary<string, string>> _nlist = [];
    readonly Dictionary<string, int> _bank = [];

    /// <summary>The namespaces that know an alias, in the order in which they got it.</summary>
    readonly Dictionary<string, List<string>> _aliasCache = [];

    /// <summary>False when the name is itself an alias there.</summary>
    public bool Add(string name, string alias, string? nameSpace)
    {
        if (string.IsNullOrEmpty(nameSpace)) nameSpace = ScriptNamespaces.GlobalNamespace;
        if (!_bank.TryGetValue(nameSpace, out int index))
        {
            _bank[nameSpace] = index = _nlist.Count;
            _nlist.Add([]);
        }
        if (_nlist[index].ContainsKey(name))
        {
            LogError("add alias \"{0}\" for \"{1}\" under namespace \"{2}\" failed!", alias, name, nameSpace);
            return false;
        }
        _nlist[index][alias] = name;
        if (!_aliasCache.TryGetValue(alias, out List<string>? namespaces)) _aliasCache[alias] = namespaces = [];
        namespaces.Add(nameSpace);
        return true;
    }

    public string? Get(string? nameSpace, string alias) =>
        _bank.TryGetValue(string.IsNullOrEmpty(nameSpace) ? ScriptNamespaces.GlobalNamespace : nameSpace, out int index)
            ? _nlist[index].GetValueOrDefault(alias)
            : null;

    /// <summary>The first of the namespaces that knows the alias decides; without a list, all that have it are asked.</summary>
    public string? Get(string alias, out string nameSpace, List<string>? namespaceList)
    {
        nameSpace = "";
        if (!_aliasCache.TryGetValue(alias, out List<string>? known)) return null;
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

    public bool IsAliasName(string name) => _aliasCache.ContainsKey(name);
}
