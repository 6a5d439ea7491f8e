using System;
using System.Text;

namespace Morvek.Base;

partial class StringUtils
{
    const string EscapedChars = "\a\b\t\n\v\f\r\"'\\";
    const string EscapeLetters = "abtnvfr\"'\\";

    /// <summary>A part of a text as it stands in a quoted literal; the text itself when it is whole and has nothing to escape.</summary>
    public static string EncodeEscape(string? str, int startIndex = 0, int endIndex = -1)
    {
        if (string.IsNullOrEmpty(str)) return "";
        bool whole = startIndex == 0 && (endIndex < 0 || endIndex == str.Length);
        if (whole && str.AsSpan().IndexOfAny(EscapedChars) < 0) return str;
        StringBuilder? sb = AllocateStringBuilder();
        try
        {
            return EncodeEscapeToStringBuilder(sb, str, startIndex, endIndex).ToString();
        }
        finally
        {
            FreeStringBuilder(ref sb);
        }
    }

    public static StringBuilder EncodeEscapeToStringBuilder(StringBuilder sb, string? str, int startIndex = 0, int endIndex = -1)
    {
        if (string.IsNullOrEmpty(str)) return sb;
        if (endIndex < 0) endIndex = str.Length;
        for (int i = startIndex; i < endIndex; i++)
        {
            int escape = EscapedChars.IndexOf(str[i]);
            if (escape < 0) sb.Append(str[i]);
            else sb.Append('\\').Append(EscapeLetters[escape]);
        }
        return sb;
    }

    /// <summary>
    /// Undoes <see cref="EncodeEscape"/>; unknown escapes stay. The text itself when there is none. A builder that is handed in
    /// keeps what it held, and the result begins with it.
    /// </summary>
    public static string DecodeEscape(string? str, StringBuilder? _sb = null)
    {
        if (string.IsNullOrEmpty(str)) return "";
        if (_sb != null) return DecodeEscapeTo(_sb, str);
        StringBuilder? sb = AllocateStringBuilder();
        try
        {
            return DecodeEscapeTo(sb, str);
        }
        finally
        {
            FreeStringBuilder(ref sb);
        }
    }

    static string DecodeEscapeTo(StringBuilder sb, string str)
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
