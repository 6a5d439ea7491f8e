using System;
using System.Text;

namespace Morvek.Base;

/// <summary>Texts as they stand in quoted literals: a backslash and a letter for characters that cannot stand there themselves.</summary>
static class EscapedText
{
    const string EscapedChars = "\a\b\t\n\v\f\r\"'\\";
    const string EscapeLetters = "abtnvfr\"'\\";

    public static bool IsNeededFor(string text) => text.AsSpan().IndexOfAny(EscapedChars) >= 0;

    public static void Encode(StringBuilder sb, string text, int start, int end)
    {
        for (int i = start; i < end; i++)
        {
            int escape = EscapedChars.IndexOf(text[i]);
            if (escape < 0) sb.Append(text[i]);
            else sb.Append('\\').Append(EscapeLetters[escape]);
        }
    }

    /// <summary>The text itself when nothing in it is escaped.</summary>
    public static string Decode(StringBuilder sb, string str)
    {
        bool decoded = false;
        int i = 0;
        while (i < str.Length - 1)
        {
            int escape = str[i] == '\\' ? EscapeLetters.IndexOf(str[i + 1]) : -1;
            sb.Append(escape < 0 ? str[i] : EscapedChars[escape]);
            decoded |= escape >= 0;
            i += escape < 0 ? 1 : 2;
        }
        if (!decoded) return str;
        return sb.Append(str, i, str.Length - i).ToString();
    }
}
