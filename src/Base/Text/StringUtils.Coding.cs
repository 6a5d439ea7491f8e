using System;
using System.Buffers;
using System.Globalization;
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
}
