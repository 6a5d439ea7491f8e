using System.Text;

namespace Morvek.Core;

partial class TypeHelper
{
    static readonly char[] m_genericTagChars = ['<', '`', '[', ']', '>'];
    static readonly StringBuilder m_stringBuilder = new(100);

    /// <summary>By character code.</summary>
    readonly CharStatInfo[] m_charStat = new CharStatInfo[256];

    void MarkCharacters()
    {
        foreach (char c in " \t\n\r") m_charStat[c].isWriteSpaceChar = true;
        foreach (char c in m_genericTagChars) m_charStat[c].isGenericTagChar = true;
        ClearTags();
    }

    void ClearTags()
    {
        foreach (char c in m_genericTagChars) m_charStat[c].Clear();
    }

    public bool IsWriteSpaceChar(char c) => c < m_charStat.Length && m_charStat[c].isWriteSpaceChar;
    public bool IsGenericTag(char c) => c < m_charStat.Length && m_charStat[c].isGenericTagChar;

    /// <summary>Removes white space everywhere, not only at the ends.</summary>
    public string? Trim(string? text)
    {
        if (string.IsNullOrEmpty(text)) return text;
        m_stringBuilder.Clear();
        foreach (char c in text)
        {
            if (!IsWriteSpaceChar(c)) m_stringBuilder.Append(c);
        }
        return m_stringBuilder.Length == text.Length ? text : m_stringBuilder.ToString();
    }

    /// <summary>Trims, and notes where the characters stood in the text as it was given.</summary>
    public string? TrimScan(string? text)
    {
        ClearTags();
        for (int i = 0; i < text?.Length; i++)
        {
            if (text[i] >= m_charStat.Length) continue;
            ref CharStatInfo stat = ref m_charStat[text[i]];
            if (stat.firstIndex == -1) stat.firstIndex = i;
            stat.lastIndex = i;
            stat.count++;
        }
        return Trim(text);
    }
}
