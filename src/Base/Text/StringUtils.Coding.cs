using System;
using System.Buffers;
using System.Globalization;
using System.Linq;
using System.Security.Cryptography;
using System.Text;
using Engine;

namespace Morvek.Base;

partial class StringUtils
{
    const int MaxCodedBytes = 1024;

    static readonly SearchValues<char> s_hexDigits = SearchValues.Create("0123456789abcdefABCDEF");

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

    /// <summary>The names of the single bits that are set, and their masks when asked for; "None" without any.</summary>
    public static string EnumFlagsToString<T>(T value, bool withMaskValues)
    {
        Type? type = value?.GetType();
        if (type is not { IsEnum: true }) return "";
        StringBuilder? sb = AllocateStringBuilder();
        try
        {
            return _EnumFlagsToStringInternal(Unsafe.serialize_enum_helper<T>._L2E.ToInt64(value), type, withMaskValues, sb);
        }
        finally
        {
            FreeStringBuilder(ref sb);
        }
    }

    static string _EnumFlagsToStringInternal(long _flags, Type type, bool withMaskValues, StringBuilder sb)
    {
        EnumValue[] set = [.. EnumHelper.GetCache(type)!._values.Where(flag => flag.value > 0 && long.IsPow2(flag.value) && (flag.value & _flags) != 0)];
        sb.AppendJoin(" | ", set.Select(static flag => flag.name));
        if (sb.Length == 0) sb.Append("None");
        if (_flags == 0 || !withMaskValues) return sb.ToString();
        string format = Type.GetTypeCode(type) is TypeCode.Int64 or TypeCode.UInt64 ? "x16" : "x8";
        sb.Append(" ( ").AppendJoin(" | ", set.Select(flag => "0x" + flag.value.ToString(format)));
        return sb.Append(" ) = 0x").Append(_flags.ToString(format)).ToString();
    }
}
