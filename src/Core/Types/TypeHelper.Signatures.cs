using System;
using System.Collections.Generic;

namespace Morvek.Core;

partial class TypeHelper
{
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
}
