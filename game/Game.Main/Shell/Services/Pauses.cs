using System.Collections.Generic;
using Engine;

namespace PlumeGame;

/// <summary>The game's time stands still as long as anybody wants it to.</summary>
static class Pauses
{
    static readonly HashSet<int> s_tokens = [];
    static int s_last;

    internal static (int token, bool paused) Begin()
    {
        s_tokens.Add(++s_last);
        Time.timeScale = 0;
        return (s_last, true);
    }

    /// <summary>Clears the token.</summary>
    internal static bool End(ref int token)
    {
        bool isKnown = s_tokens.Remove(token);
        token = 0;
        if (isKnown && s_tokens.Count == 0) Time.timeScale = 1;
        return isKnown;
    }
}
