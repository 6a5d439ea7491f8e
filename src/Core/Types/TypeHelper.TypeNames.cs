using System;
using System.Collections.Generic;
using System.Globalization;

namespace Morvek.Core;

// Generic types come in two forms: "Dictionary`2[int,List`1[int]]" and "Dictionary<int,List<int>>".
partial class TypeHelper
{
    /// <summary>Scripts make names up, and the platform breaks on types that are nested by the thousand.</summary>
    const int MaxNameLength = 2000, MaxBrackets = 100;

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
}
