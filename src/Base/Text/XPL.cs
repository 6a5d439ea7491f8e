using System;

namespace Morvek.Base;

/// <summary>Character classes and a token comparison for parsers written by hand.</summary>
public static class XPL
{
    public delegate bool IsSeparator_Function(char _c);

    public static bool IsSquote(char _c) => _c == '\'';
    public static bool IsDquote(char _c) => _c == '"';
    public static bool IsComma(char _c) => _c == ',';
    public static bool IsColon(char _c) => _c == ':';
    public static bool IsSemiColon(char _c) => _c == ';';
    public static bool IsBlank(char _c) => _c is '\t' or ' ' or '\n' or '\r';

    /// <summary>Blanks, quotes, ',', ':' and ';', and what the function adds to them.</summary>
    public static bool IsSeparator(char _c, IsSeparator_Function? _is = null) =>
        IsBlank(_c) || _c is '"' or '\'' or ',' or ':' or ';' || (_is != null && _is(_c));

    /// <summary>
    /// Compares the token that starts at an offset, and ends before the next separator, with a text: -1, 0 or 1. A token cut
    /// off by the end of the span equals every text that begins with it.
    /// </summary>
    public static int Strcmp(ReadOnlySpan<char> _s, int _sofs, string _d)
    {
        for (int i = 0; _sofs + i < _s.Length; i++)
        {
            char c = _s[_sofs + i];
            char token = IsSeparator(c) ? '\0' : c;
            char text = i < _d.Length ? _d[i] : '\0';
            if (token != text) return token < text ? -1 : 1;
            if (text == '\0') return 0;
        }
        return 0;
    }
}
