using System;

namespace Morvek.Base;

/// <summary>Patterns in which '*' stands for any characters and '?' for one or none.</summary>
static class Wildcard
{
    const int MaxStackText = 512;

    /// <summary>Whether the pattern covers the whole text.</summary>
    public static bool Matches(string src, string wildcard, bool ingoreCase)
    {
        ReadOnlySpan<char> text = UpToNul(src), pattern = UpToNul(wildcard);
        // ends[i]: the part of the pattern read so far can cover the first i characters. It takes one pass per character of
        // the pattern, however many wildcards there are; trying them out one by one could take for ever.
        Span<bool> ends = text.Length < MaxStackText ? stackalloc bool[text.Length + 1] : new bool[text.Length + 1];
        ends.Clear();
        ends[0] = true;
        foreach (char c in pattern)
        {
            if (c == '*')
            {
                int first = ends.IndexOf(true);
                if (first < 0) return false;
                ends[first..].Fill(true);
                continue;
            }
            for (int i = text.Length; i > 0; i--)
                ends[i] = c == '?' ? ends[i] || ends[i - 1] : ends[i - 1] && CharsEqual(text[i - 1], c, ingoreCase);
            ends[0] &= c == '?';
        }
        return ends[^1];
    }

    static bool CharsEqual(char l, char r, bool ignoreCase) =>
        l == r || (ignoreCase && char.ToLower(l) == char.ToLower(r));

    static ReadOnlySpan<char> UpToNul(string text)
    {
        int end = text.IndexOf('\0');
        return end < 0 ? text : text.AsSpan(0, end);
    }
}
