using System.Collections.Generic;

namespace Morvek.Core;

/// <summary>Counts how many templates each scope uses.</summary>
sealed class UsageScopes
{
    readonly HashSet<int>?[] _templates = new HashSet<int>?[32];

    public int Count(int scope) => _templates[scope]?.Count ?? 0;

    public void Add(int mask, int template)
    {
        for (int i = 0; i < 32; i++)
        {
            if ((mask & 1 << i) != 0) (_templates[i] ??= []).Add(template);
        }
    }

    public void Remove(int mask, int template)
    {
        for (int i = 0; i < 32; i++)
        {
            if ((mask & 1 << i) != 0) _templates[i]?.Remove(template);
        }
    }
}
