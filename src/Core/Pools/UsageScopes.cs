/*
 * Keeps a set of template numbers for each of 32 scopes, created on first use. Bit i of a mask
 * selects scope i, so mask 5 reaches scopes 0 and 2.
 */
using System.Collections.Generic;

namespace Morvek.Core;

/// <summary>Knows which templates each scope uses.</summary>
sealed class UsageScopes
{
    readonly HashSet<int>?[] _templates = new HashSet<int>?[32];

    public HashSet<int> Of(int scope) => _templates[scope] ??= [];

    public void Add(int mask, int template)
    {
        for (int i = 0; i < 32; i++)
        {
            if ((mask & 1 << i) != 0) Of(i).Add(template);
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
