using System;
using System.Buffers;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>The framework's text toolbox.</summary>
public static partial class StringUtils
{
    const int MostCachedNumbers = 1024, MaxCodedBytes = 1024;

    public static readonly char[] Path_Separators = ['/', '\\'];
    public static readonly char[] CharSpliters = ['|', ',', ';', ' ', '\0', '\n'];
    public static readonly char[] CharSpliter_Comma = [','];
    public static readonly char[] CharSpliter_Slash = ['/'];
    public static readonly char[] CharSpliter_NewLine = ['\n'];

    static readonly string[] s_noTexts = [];
    static readonly string[] s_smallNumbers = [.. Enumerable.Range(0, 101).Select(i => i.ToString())];
    static readonly DataCache<int, string> s_numbers = new(-1);
    static readonly SearchValues<char> s_hexDigits = SearchValues.Create("0123456789abcdefABCDEF");

    public static string? FormatFast(string? s) => s;

    /// <summary>A text that does not fit its arguments stays as it is: who reads it learns more from that than from none.</summary>
    [Overloads(16)]
    public static string FormatFast<T1>(string? format, T1 arg1)
    {
        using var text = new TextBuilder();
        return text.AppendFormat(format, arg1) ? text.ToString() : format ?? "";
    }

    public static string FormatFast(string? format, object?[]? args)
    {
        using var text = new TextBuilder();
        return text.AppendFormat(format, args) ? text.ToString() : format ?? "";
    }

    [return: NotNullIfNotNull(nameof(sb))]
    public static StringBuilder? AppendFormatFast(StringBuilder? sb, string? s) => sb?.Append(s);

    /// <inheritdoc cref="FormatFast{T1}(string?, T1)"/>
    [Overloads(16)]
    public static StringBuilder AppendFormatFast<T1>(StringBuilder sb, string? format, T1 arg1)
    {
        using var text = new TextBuilder();
        return text.AppendFormat(format, arg1) ? sb.Append(text.Text) : sb.Append(format);
    }

    public static string FormatMemorySize(int size) => FormatMemorySize((long)size);

    public static string FormatMemorySize(long size)
    {
        // The smallest number has no positive counterpart of its own type.
        ulong amount = size < 0 ? 0 - (ulong)size : (ulong)size;
        string sign = size < 0 ? "-" : "";
        return amount switch
        {
            < 1L << 10 => FormatFast("{0}{1} B", sign, amount),
            < 1L << 20 => FormatFast("{0}{1:f2} KB", sign, amount / (double)(1L << 10)),
            < 1L << 30 => FormatFast("{0}{1:f2} MB", sign, amount / (double)(1L << 20)),
            _ => FormatFast("{0}{1:f2} GB", sign, amount / (double)(1L << 30)),
        };
    }

    public static string[] emptyStringArray => s_noTexts;
    public static StringBuilder newStringBuilder => new();

    public static StringBuilder AllocateStringBuilder(bool bigHint = false) => StringBuilderPool.Alloc(bigHint);

    public static void FreeStringBuilder(ref StringBuilder? sb, bool checkSize = false) => StringBuilderPool.Free(ref sb, false);

    public static string FreeStringBuilderToString(ref StringBuilder? sb, bool checkSize = false)
    {
        string text = sb?.ToString() ?? "";
        StringBuilderPool.Free(ref sb, false);
        return text;
    }

    public static void FreeStringBuilders(Sys.List<StringBuilder>? list)
    {
        if (list == null) return;
        for (int i = list.Count - 1; i >= 0; i--)
        {
            StringBuilder? sb = list[i];
            StringBuilderPool.Free(ref sb, false);
        }
        list.Clear();
    }

    /// <summary>The decimal text; numbers that are asked for again and again share one. Any thread.</summary>
    public static string IntToString(int value)
    {
        if ((uint)value < (uint)s_smallNumbers.Length) return s_smallNumbers[value];
        lock (s_numbers)
        {
            if (s_numbers.TryGetValue(value, out string? text, true)) return text;
            text = value.ToString();
            if (s_numbers.Count < MostCachedNumbers) s_numbers.Add(value, text);
            return text;
        }
    }

    public static bool StartsWith_Ordinal(string a, string b) => a.StartsWith(b, StringComparison.Ordinal);

    public static bool EndsWith_Ordinal(string a, string b) => a.EndsWith(b, StringComparison.Ordinal);

    /// <summary>Takes A to Z for a to z, and no other character for another.</summary>
    public static bool StartsWith_OrdinalIgnoreCase(string a, string b) =>
        a.Length >= b.Length && EqualsFolded(a.AsSpan(0, b.Length), b);

    /// <inheritdoc cref="StartsWith_OrdinalIgnoreCase"/>
    public static bool EndsWith_OrdinalIgnoreCase(string a, string b) =>
        a.Length >= b.Length && EqualsFolded(a.AsSpan(a.Length - b.Length), b);

    public static int CountOf(string str, char what)
    {
        int count = 0;
        foreach (char c in str)
            if (c == what) count++;
        return count;
    }

    /// <summary>Adds a text that is not empty to a list that does not hold it yet.</summary>
    public static void AddUniqueString(List<string>? list, string? str)
    {
        if (list != null && !string.IsNullOrEmpty(str) && !list.Contains(str)) list.Add(str);
    }

    /// <summary>The first text that is not empty; the last one, whatever it is, when there is none.</summary>
    public static string? SelectNonEmpty(params ReadOnlySpan<string?> candidatesAndFallback)
    {
        foreach (string? candidate in candidatesAndFallback)
            if (!string.IsNullOrEmpty(candidate)) return candidate;
        return candidatesAndFallback[^1];
    }

    public static int ToLower(int chr) => chr is >= 'A' and <= 'Z' ? chr + 32 : chr;

    public static int ToUpper(int chr) => chr is >= 'a' and <= 'z' ? chr - 32 : chr;

    static bool EqualsFolded(ReadOnlySpan<char> a, ReadOnlySpan<char> b)
    {
        for (int i = 0; i < a.Length; i++)
            if (ToLower((int)a[i]) != ToLower((int)b[i])) return false;
        return true;
    }

    // Texts may be shared and never change: an edit puts a new one into the caller's variable.

    /// <summary>Lowers A to Z and leaves every other character.</summary>
    [return: NotNullIfNotNull(nameof(value))]
    public static string? ToLower(ref string? value)
    {
        if (value != null && value.AsSpan().ContainsAnyInRange('A', 'Z'))
            value = string.Create(value.Length, value, static (chars, old) =>
            {
                for (int i = 0; i < chars.Length; i++) chars[i] = (char)ToLower((int)old[i]);
            });
        return value;
    }

    /// <summary>Raises a to z and leaves every other character.</summary>
    [return: NotNullIfNotNull(nameof(value))]
    public static string? ToUpper(ref string? value)
    {
        if (value != null && value.AsSpan().ContainsAnyInRange('a', 'z'))
            value = string.Create(value.Length, value, static (chars, old) =>
            {
                for (int i = 0; i < chars.Length; i++) chars[i] = (char)ToUpper((int)old[i]);
            });
        return value;
    }

    [return: NotNullIfNotNull(nameof(value))]
    public static string? Replace(ref string? value, char oldChar, char newChar) => value = value?.Replace(oldChar, newChar);

    /// <summary>Replaces every character that occurs in oldChars.</summary>
    [return: NotNullIfNotNull(nameof(value))]
    public static string? Replace(ref string? value, string? oldChars, char newChar)
    {
        foreach (char oldChar in oldChars ?? "") value = value?.Replace(oldChar, newChar);
        return value;
    }

    /// <summary>Cuts the text and returns its old length; -1 when there was nothing to cut.</summary>
    public static int SetLength(ref string? str, int length)
    {
        if (str == null || (uint)length >= (uint)str.Length) return -1;
        int old = str.Length;
        str = str[..length];
        return old;
    }

    // Paths are plain texts here: nothing touches the disk, and what comes out uses '/'.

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
        if (shared == to.Length) shared--;
        string climb = string.Concat(Enumerable.Repeat("../", from.Length - shared));
        return climb + string.Join('/', to.Skip(Math.Min(shared, to.Length - 1)));
    }

    static bool IsPathSeparator(char c) => c is '/' or '\\';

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

    public static bool ContainsWildcardChar(string text) => text.IndexOf('*') >= 0 || text.IndexOf('?') >= 0;

    /// <summary>Whether the pattern covers the whole text: '*' stands for any characters, '?' for one or none.</summary>
    public static bool MatchWildcard(string src, string wildcard, bool ingoreCase = false) => Wildcard.Matches(src, wildcard, ingoreCase);

    /// <summary>A text with one character per UTF-8 byte of this one, of at most 1024 bytes: longer ones are refused.</summary>
    public static string EncodeToUtf8(string? unicodeString)
    {
        Span<byte> bytes = stackalloc byte[MaxCodedBytes];
        int length = Encoding.UTF8.GetBytes(unicodeString, bytes);
        return Encoding.Latin1.GetString(bytes[..length]);
    }

    /// <summary>The reverse of <see cref="EncodeToUtf8"/>, with the same limit.</summary>
    public static string DecodeFromUtf8(string? utf8String)
    {
        if (string.IsNullOrEmpty(utf8String)) return "";
        Span<byte> bytes = stackalloc byte[MaxCodedBytes];
        for (int i = 0; i < utf8String.Length; i++) bytes[i] = (byte)utf8String[i];
        return Encoding.UTF8.GetString(bytes[..utf8String.Length]);
    }

    /// <summary>Every character as \u and its code in hexadecimal, without leading zeros.</summary>
    public static string WordToUnicode(string? word)
    {
        using var text = new TextBuilder();
        foreach (char c in word ?? "")
        {
            text.Append("\\u");
            text.Append((int)c, "x");
        }
        return text.ToString();
    }

    /// <summary>The reverse of <see cref="WordToUnicode"/>, up to the first code that is none; one of more than 32 bits throws.</summary>
    public static string UnicodeToWord(string? unicode)
    {
        using var text = new TextBuilder();
        string[] codes = (unicode ?? "").Replace("\\", "").Split('u');
        for (int i = 1; i < codes.Length; i++)
        {
            // Blanks around a code are allowed.
            ReadOnlySpan<char> digits = codes[i].AsSpan().Trim();
            if (digits.IsEmpty || digits.ContainsAnyExcept(s_hexDigits)) break;
            text.Append((char)uint.Parse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture));
        }
        return text.ToString();
    }

    public static string HashString_MD5(string text) => Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(text)));

    /// <summary>The width of a text in which every character beyond ASCII counts twice.</summary>
    public static int ByteLength(string? text)
    {
        int length = 0;
        foreach (char c in text ?? "") length += char.IsAscii(c) ? 1 : 2;
        return length;
    }

    public static bool ValidStringLength(ref string? text, int minByte, int maxByte)
    {
        int length = ByteLength(text);
        return minByte <= length && length <= maxByte;
    }

    /// <summary>The value of a hexadecimal digit; 15 for any other character.</summary>
    public static int HexToDecimal(char ch) => ch switch
    {
        >= '0' and <= '9' => ch - '0',
        >= 'A' and <= 'F' => ch - 'A' + 10,
        >= 'a' and <= 'f' => ch - 'a' + 10,
        _ => 15,
    };

    /// <summary>The colour written as RRGGBB; grey when the text is too short.</summary>
    public static Color ParseColor24(string text, int offset) => ParseColor(text, offset, 6);

    /// <summary>The colour written as RRGGBBAA; grey when the text is too short.</summary>
    public static Color ParseColor32(string text, int offset) => ParseColor(text, offset, 8);

    static Color ParseColor(string text, int offset, int digits)
    {
        if (offset < 0 || text.Length - offset < digits) return new Color(0.5f, 0.5f, 0.5f, 1);
        return new Color(Channel(0), Channel(2), Channel(4), digits == 8 ? Channel(6) : 1);

        float Channel(int at) => (HexToDecimal(text[offset + at]) * 16 + HexToDecimal(text[offset + at + 1])) * 0.003921569f;
    }

    /// <summary>The hexadecimal digits before the first '-' or '_' as a number; what is no digit counts as 0.</summary>
    public static ulong ParseGUID(string text)
    {
        ulong result = 0;
        foreach (char c in text)
        {
            if (c is '\0' or '-' or '_') break;
            result = (result << 4) + (char.IsAsciiHexDigit(c) ? (ulong)HexToDecimal(c) : 0);
        }
        return result;
    }

    /// <summary>A part of a text as it stands in a quoted literal; the text itself when it is whole and has nothing to escape.</summary>
    public static string EncodeEscape(string? str, int startIndex = 0, int endIndex = -1)
    {
        if (string.IsNullOrEmpty(str)) return "";
        bool whole = startIndex == 0 && (endIndex < 0 || endIndex == str.Length);
        if (whole && !EscapedText.IsNeededFor(str)) return str;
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
        EscapedText.Encode(sb, str, startIndex, endIndex < 0 ? str.Length : endIndex);
        return sb;
    }

    /// <summary>
    /// Undoes <see cref="EncodeEscape"/>; unknown escapes stay. The text itself when there is none. A builder that is handed in
    /// keeps what it held, and the result begins with it.
    /// </summary>
    public static string DecodeEscape(string? str, StringBuilder? _sb = null)
    {
        if (string.IsNullOrEmpty(str)) return "";
        if (_sb != null) return EscapedText.Decode(_sb, str);
        StringBuilder? sb = AllocateStringBuilder();
        try
        {
            return EscapedText.Decode(sb, str);
        }
        finally
        {
            FreeStringBuilder(ref sb);
        }
    }

    /// <summary>The names of the single bits that are set, and their masks when asked for; "None" without any.</summary>
    public static string EnumFlagsToString<T>(T value, bool withMaskValues)
    {
        Type? type = value?.GetType();
        if (type is not { IsEnum: true }) return "";
        StringBuilder? sb = AllocateStringBuilder();
        try
        {
            return WriteFlags(Unsafe.serialize_enum_helper<T>._L2E.ToInt64(value), type, withMaskValues, sb);
        }
        finally
        {
            FreeStringBuilder(ref sb);
        }
    }

    static string WriteFlags(long flags, Type type, bool withMaskValues, StringBuilder sb)
    {
        EnumValue[] set = [.. EnumHelper.GetCache(type)!._values.Where(flag => flag.value > 0 && long.IsPow2(flag.value) && (flag.value & flags) != 0)];
        sb.AppendJoin(" | ", set.Select(static flag => flag.name));
        if (sb.Length == 0) sb.Append("None");
        if (flags == 0 || !withMaskValues) return sb.ToString();
        string format = Type.GetTypeCode(type) is TypeCode.Int64 or TypeCode.UInt64 ? "x16" : "x8";
        sb.Append(" ( ").AppendJoin(" | ", set.Select(flag => "0x" + flag.value.ToString(format)));
        return sb.Append(" ) = 0x").Append(flags.ToString(format)).ToString();
    }
}
