using System.Collections.Generic;

namespace Engine;

/// <summary>Keywords that are on for every shader.</summary>
static class GlobalKeywords
{
    static readonly HashSet<string> s_enabled = [];

    /// <summary>Grows with each change, so that materials know when to look again.</summary>
    internal static int Version { get; private set; } = 1;

    internal static bool Contains(string keyword) => s_enabled.Contains(keyword);

    internal static void Set(string keyword, bool on)
    {
        if (on ? s_enabled.Add(keyword) : s_enabled.Remove(keyword)) Version++;
    }
}
