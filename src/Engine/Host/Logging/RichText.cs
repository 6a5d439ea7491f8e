using System;
using System.Text;

namespace Engine;

/// <summary>Removes the marks that give log texts colours and links.</summary>
static class RichText
{
    static readonly string[] s_marks = ["<color=", "</color>", "<a ", "</a>"];

    internal static string Strip(string text)
    {
        if (!text.Contains('<')) return text;
        var plain = new StringBuilder(text.Length);
        for (int i = 0; i < text.Length; i++)
        {
            int end = text[i] == '<' ? EndOfMark(text, i) : -1;
            if (end < 0) plain.Append(text[i]);
            else i = end;
        }
        return plain.ToString();
    }

    static int EndOfMark(string text, int start)
    {
        foreach (string mark in s_marks)
            if (text.AsSpan(start).StartsWith(mark, StringComparison.Ordinal)) return text.IndexOf('>', start);
        return -1;
    }
}
