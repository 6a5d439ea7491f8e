using System;
using System.Collections.Generic;
using System.Globalization;
using System.Text;

namespace Morvek.Core;

// Generic types come in two forms: "Dictionary`2[int,List`1[int]]" and "Dictionary<int,List<int>>".
partial class TypeHelper
{
    /// <summary>Scripts make names up, and the platform breaks on types that are nested by the thousand.</summary>
    const int MaxNameLength = 2000, MaxBrackets = 100;

    static readonly char[] m_genericTagChars = ['<', '`', '[', ']', '>'];
    static readonly StringBuilder m_stringBuilder = new(100);

    /// <summary>By character code.</summary>
    readonly CharStatInfo[] m_charStat = new CharStatInfo[256];

    static bool IsTooLong(ReadOnlySpan<char> name) => name.Length > MaxNameLength || name.Count('<') + name.Count('[') > MaxBrackets;

    /// <summary>Null when the name or one of its arguments is not known.</summary>
    public TypeHolder? ParseFullTypeName(string? typeName)
    {
        if (IsTooLong(typeName)) return null;
        string? name = TrimScan(typeName);
        return m_charStat['<'].count == 0 ? _ParseHostFullTypeName(name) : _ParseDefinedFullTypeName(name);
    }

    public TypeHolder? ParseHostFullTypeName(string? typeName) => IsTooLong(typeName) ? null : _ParseHostFullTypeName(Trim(typeName));

    TypeHolder? _ParseHostFullTypeName(string? typeName)
    {
        int mark = typeName?.IndexOf('`') ?? -1;
        if (mark < 0) return Hold(FindType(typeName));
        int open = typeName!.IndexOf('['), close = typeName.LastIndexOf(']');
        if (open <= mark + 1 || close < open) return null;
        if (!int.TryParse(typeName.AsSpan(mark + 1, open - mark - 1), NumberStyles.Integer, CultureInfo.InvariantCulture, out int arity) || arity <= 0) return null;

        var arguments = new List<TypeHolder>();
        foreach (string argument in SplitArguments(typeName[(open + 1)..close], '[', ']'))
        {
            if (ParseHostFullTypeName(argument) is not { } parsed) return null;
            arguments.Add(parsed);
        }
        return Construct(typeName[..open], arguments);
    }

    TypeHolder? _ParseDefinedFullTypeName(string? typeName)
    {
        int open = typeName?.IndexOf('<') ?? -1;
        if (open < 0) return Hold(FindType(typeName));
        int close = typeName!.LastIndexOf('>');
        if (close < open) return null;

        var arguments = new List<TypeHolder>();
        foreach (string argument in SplitArguments(typeName[(open + 1)..close], '<', '>'))
        {
            if (_ParseDefinedFullTypeName(argument) is not { } parsed) return null;
            arguments.Add(parsed);
        }
        return Construct($"{typeName[..open]}`{arguments.Count}", arguments);
    }

    static TypeHolder? Hold(Type? type) => type == null ? null : new TypeHolder { type = type };

    TypeHolder? Construct(string definitionName, List<TypeHolder> arguments)
    {
        if (FindType(definitionName) is not { IsGenericTypeDefinition: true } definition) return null;
        try
        {
            return new TypeHolder { type = definition.MakeGenericType(TypesOf(arguments)), genericTypeInfoList = arguments };
        }
        catch (ArgumentException)
        {
            // Another number of arguments, or one that the definition does not allow.
            return null;
        }
    }

    static Type[] TypesOf(List<TypeHolder> holders) => holders.ConvertAll(static holder => holder.type).ToArray();

    /// <summary>Cuts at the commas outside of brackets. Nothing after the last comma is no argument.</summary>
    static List<string> SplitArguments(string text, char open, char close)
    {
        var pieces = new List<string>();
        int depth = 0, start = 0;
        for (int i = 0; i < text.Length; i++)
        {
            if (text[i] == open) depth++;
            else if (text[i] == close) depth--;
            else if (text[i] == ',' && depth == 0)
            {
                pieces.Add(text[start..i]);
                start = i + 1;
            }
        }
        if (start < text.Length) pieces.Add(text[start..]);
        return pieces;
    }

    /// <summary>
    /// Takes apart a text like "void Tool.Fill&lt;int&gt;( string name, int count )". A text without any blank has no result type.
    /// </summary>
    /// <param name="argName">The types of the arguments. Null without any.</param>
    public bool ParseMethodSignature(
        string? signature, out string returnType, out string methodName, out List<string>? tArgName, out List<string>? argName)
    {
        (returnType, methodName, tArgName, argName) = ("", "", null, null);
        if (signature.IsNullOrWhiteSpace()) return false;

        int start = SkipWhite(signature!, 0), end = FindWhite(signature!, start);
        if (end < signature!.Length) (returnType, start) = (signature[start..end], SkipWhite(signature, end));
        if (start == signature.Length) return false;

        end = start;
        while (end < signature.Length && signature[end] is not ('(' or '<') && !IsWriteSpaceChar(signature[end])) end++;
        methodName = signature[start..end];
        tArgName = ReadGenericNames(signature, ref end);
        argName = ReadArgumentTypes(signature.AsSpan(end));
        return true;
    }

    int SkipWhite(string text, int at)
    {
        while (at < text.Length && IsWriteSpaceChar(text[at])) at++;
        return at;
    }

    int FindWhite(string text, int at)
    {
        while (at < text.Length && !IsWriteSpaceChar(text[at])) at++;
        return at;
    }

    /// <summary>The names up to the first closing bracket: one inside of another is not understood.</summary>
    List<string>? ReadGenericNames(string signature, ref int at)
    {
        int open = signature.AsSpan(at).IndexOfAny('<', '(') + at;
        if (open < at || signature[open] == '(') return null;
        int close = signature.IndexOf('>', open);
        if (close < 0) return null;
        string names = Trim(signature[(open + 1)..close])!;
        if (names.AsSpan().Trim(',').IsEmpty) return null;
        at = close;
        return [.. names.Split(',', StringSplitOptions.RemoveEmptyEntries)];
    }

    static List<string>? ReadArgumentTypes(ReadOnlySpan<char> text)
    {
        int open = text.IndexOf('(');
        if (open < 0) return null;
        text = text[(open + 1)..];
        int close = text.IndexOf(')');
        if (close <= 0) return null;

        var types = new List<string>();
        foreach (string argument in SplitArguments(text[..close].ToString(), '<', '>'))
        {
            ReadOnlySpan<char> entry = argument.AsSpan().Trim();
            int blank = entry.IndexOf(' ');
            if (!entry.IsEmpty) types.Add((blank < 0 ? entry : entry[..blank]).Trim().ToString());
        }
        return types;
    }

    /// <summary>Takes apart a text like "int count".</summary>
    public bool ParseMemberSignature(string? signature, out string typeName, out string memberName)
    {
        (typeName, memberName) = ("", "");
        if (signature.IsNullOrWhiteSpace()) return false;
        string text = signature!.Trim();
        int end = FindWhite(text, 0);
        if (end == text.Length) return false;
        (typeName, memberName) = (text[..end], text[SkipWhite(text, end)..]);
        return true;
    }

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
