using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using System.Text;

namespace Morvek.Base;

partial class StringUtils
{
    public static readonly char[] CharSpliters = ['|', ',', ';', ' ', '\0', '\n'];
    public static readonly char[] CharSpliter_Comma = [','];
    public static readonly char[] CharSpliter_Slash = ['/'];
    public static readonly char[] CharSpliter_NewLine = ['\n'];

    /// <summary>Appends the pieces of a text to a list, made when missing. Splitters before firstSplitterIndex do not count.</summary>
    [return: NotNullIfNotNull(nameof(str)), NotNullIfNotNull(nameof(sepList))]
    public static List<string>? Split(
        List<string>? sepList, string? str, string splitters, bool ignoreEmptyEntries = false, int firstSplitterIndex = 0)
    {
        if (str == null) return sepList;
        sepList ??= [];
        int start = 0;
        for (int i = Math.Max(firstSplitterIndex, 0); i < str.Length; i++)
        {
            if (!splitters.Contains(str[i])) continue;
            AddPiece(start, i);
            start = i + 1;
        }
        AddPiece(start, str.Length);
        return sepList;

        void AddPiece(int from, int to)
        {
            if (from < to || !ignoreEmptyEntries) sepList.Add(str[from..to]);
        }
    }

    /// <summary>Fills the list with one pooled builder per piece; <see cref="FreeStringBuilders"/> takes them back.</summary>
    public static int StringSplitToPooledBuffers(string? str, char spliter, List<StringBuilder>? outputs)
    {
        if (str == null || outputs == null) return 0;
        outputs.Clear();
        foreach (Range piece in str.AsSpan().Split(spliter)) outputs.Add(AllocateStringBuilder().Append(str.AsSpan(piece)));
        return outputs.Count;
    }

    public static int IndexOf(StringBuilder sb, char value, int startIndex = 0)
    {
        for (int i = startIndex; i < sb.Length; i++)
            if (sb[i] == value) return i;
        return -1;
    }

    /// <summary>Searches from the end down to startIndex.</summary>
    public static int LastIndexOf(StringBuilder sb, char value, int startIndex = 0)
    {
        for (int i = sb.Length - 1; i >= Math.Max(startIndex, 0); i--)
            if (sb[i] == value) return i;
        return -1;
    }

    /// <summary>Cuts the builder down to a part of itself.</summary>
    public static StringBuilder Substring(StringBuilder sb, int startIndex, int length)
    {
        if (length <= 0 || startIndex >= sb.Length) return sb;
        if (startIndex > 0) sb.Remove(0, startIndex);
        sb.Length = Math.Min(sb.Length, length);
        return sb;
    }
}
