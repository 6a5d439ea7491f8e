using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using System.IO;
using System.Linq;
using System.Text;

namespace Morvek.Base;

/// <remarks>Paths are plain texts here: nothing touches the disk, and what comes out uses '/'.</remarks>
partial class StringUtils
{
    public static readonly char[] Path_Separators = ['/', '\\'];

    /// <summary>Cuts behind the last separator, which stays with the folder.</summary>
    public static void SplitFilename(string qualifiedName, out string outBasename, out string outPath)
    {
        int start = qualifiedName.LastIndexOfAny(Path_Separators) + 1;
        outPath = qualifiedName[..start].Replace('\\', '/');
        outBasename = qualifiedName[start..];
    }

    /// <summary>Cuts at the last '.', which neither part keeps.</summary>
    public static void SplitBaseFilename(string fullName, out string outBasename, out string outExtention)
    {
        int dot = fullName.LastIndexOf('.');
        outBasename = dot < 0 ? fullName : fullName[..dot];
        outExtention = dot < 0 ? "" : fullName[(dot + 1)..];
    }

    public static void SplitFullFilename(string qualifiedName, out string outBasename, out string outExtention, out string outPath)
    {
        SplitFilename(qualifiedName, out string name, out outPath);
        SplitBaseFilename(name, out outBasename, out outExtention);
    }

    public static string RemoveExtension(string fullName)
    {
        SplitBaseFilename(fullName, out string name, out _);
        return name;
    }

    /// <summary>The path with '/' as separators and at its end.</summary>
    public static string StandardisePath(string init)
    {
        string path = init.Replace('\\', '/');
        return path.Length == 0 || path.EndsWith('/') ? path : path + '/';
    }

    public static string StandardisePathWithoutSlash(string init) => init.Replace('\\', '/').TrimEnd('/');

    /// <summary>Joins paths with '/'. Missing parts are left out; a rooted part replaces what stands before it.</summary>
    public static string CombinePath(string? path1, string? path2, string? path3 = null, string? path4 = null, string? path5 = null)
    {
        string path = CombineNoChecks(path1 ?? "", path2 ?? "");
        path = CombineNoChecks(path, path3 ?? "");
        path = CombineNoChecks(path, path4 ?? "");
        return CombineNoChecks(path, path5 ?? "");
    }

    /// <summary>Joins texts with a separator where the left one does not end with it. Missing parts are left out.</summary>
    public static string Combine(
        char separator, string? path1, string? path2, string? path3 = null, string? path4 = null, string? path5 = null)
    {
        string text = CombineNoChecks(separator, path1 ?? "", path2 ?? "");
        text = CombineNoChecks(separator, text, path3 ?? "");
        text = CombineNoChecks(separator, text, path4 ?? "");
        return CombineNoChecks(separator, text, path5 ?? "");
    }

    internal static string CombineNoChecks(string path1, string path2) =>
        Path.IsPathRooted(path2) ? path2 : CombineNoChecks('/', path1, path2);

    internal static string CombineNoChecks(char separator, string path1, string path2)
    {
        if (path2.Length == 0) return path1;
        if (path1.Length == 0) return path2;
        return path1.EndsWith(separator) ? path1 + path2 : path1 + separator + path2;
    }

    /// <summary>The path as seen from a folder; unchanged when the two have no root in common.</summary>
    public static string MakeRelativePath(string workingDirectory, string fullPath)
    {
        if (fullPath.StartsWith(workingDirectory, StringComparison.Ordinal))
        {
            string rest = fullPath[workingDirectory.Length..];
            if (rest.Length == 0 || workingDirectory.Length == 0 || IsPathSeparator(workingDirectory[^1])) return rest;
            if (IsPathSeparator(rest[0])) return rest[1..];
        }

        string[] from = workingDirectory.TrimEnd(Path_Separators).Split(':', '\\', '/');
        string[] to = fullPath.Split(':', '\\', '/');
        int shared = from.Zip(to).TakeWhile(pair => pair.First == pair.Second).Count();
        if (shared == 0) return fullPath;
        // The last component is always written, so a path that ends above the folder is climbed past and entered again.
        if (shared == to.Length && shared < from.Length) shared--;
        string climb = string.Concat(Enumerable.Repeat("../", from.Length - shared));
        return climb + string.Join('/', to.Skip(Math.Min(shared, to.Length - 1)));
    }

    static bool IsPathSeparator(char c) => c is '/' or '\\';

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

    const int MaxStackText = 512;

    public static bool ContainsWildcardChar(string text) => text.IndexOf('*') >= 0 || text.IndexOf('?') >= 0;

    /// <summary>Whether the pattern covers the whole text: '*' stands for any characters, '?' for one or none.</summary>
    public static bool MatchWildcard(string src, string wildcard, bool ingoreCase = false)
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
