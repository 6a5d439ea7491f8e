/*
 * Pins down the text helpers of StringUtils and the token comparison XPL.Strcmp by fixed inputs
 * and exact results. Several theories pack a list of cases or pieces into one string with a space
 * or a bar between them, so that character cannot be part of the data. No test leaves state in a
 * field for another.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.Tests.Text;

public class TextToolTests
{
    /// <summary>
    /// The rows fix ? as at most one character, not exactly one: a??c matches ac, and ? matches the
    /// empty text, while a?c fails on abbc.
    /// </summary>
    [Theory]
    [InlineData("abc", "a*c *bc a?c abc* abc? *b* a**?c ?abc", "ab abcd ? b* *d")]
    [InlineData("ac", "a?c a??c ??", "a?b ?")]
    [InlineData("abbc", "a??c a*?c", "a?c A*")]
    [InlineData("", "* ? *?*", "a ?a")]
    public void Wildcards_cover_the_whole_text(string text, string matching, string others)
    {
        Assert.All(matching.Split(' '), pattern => Assert.True(StringUtils.MatchWildcard(text, pattern), pattern));
        Assert.All(others.Split(' '), pattern => Assert.False(StringUtils.MatchWildcard(text, pattern), pattern));
    }

    [Fact]
    public void Wildcards_can_ignore_case_and_stay_quick()
    {
        Assert.True(StringUtils.MatchWildcard("\u00c9A", "\u00e9?", ingoreCase: true) && !StringUtils.MatchWildcard("A", "a"));
        // The text has no b, so the answer is false, but a matcher that retried each split among
        // the 40 stars would practically never get there.
        Assert.False(StringUtils.MatchWildcard(new string('a', 2000), string.Concat(Enumerable.Repeat("*a?", 40)) + "b"));
    }

    /// <summary>
    /// The token starts at offset and ends at the colon: keys is longer and gives -1, ke is shorter
    /// and gives 1. Where the source itself runs out the result is 0 even with letters left in
    /// text, as for values at 4, or any at 9, which is the source's length.
    /// </summary>
    [Theory]
    [InlineData("key", 0, 0)]
    [InlineData("keys", 0, -1)]
    [InlineData("ke", 0, 1)]
    [InlineData("values", 4, 0)]
    [InlineData("any", 9, 0)]
    public void Tokens_end_at_separators(string text, int offset, int expected) =>
        Assert.Equal(expected, XPL.Strcmp("key:value", offset, text));

    /// <summary>
    /// With first at 2 the comma at index 1 does not split and stays inside its piece; the one at
    /// index 3 does.
    /// </summary>
    [Theory]
    [InlineData("a,,b", false, 0, "a||b")]
    [InlineData("a,,b;", true, 0, "a|b")]
    [InlineData("a;", false, 0, "a|")]
    [InlineData("", false, 0, "")]
    [InlineData("a,b,c", false, 2, "a,b|c")]
    public void Splits(string text, bool ignoreEmpty, int first, string expected) =>
        Assert.Equal(expected, string.Join('|', StringUtils.Split(null, text, ",;", ignoreEmpty, first)!));

    [Theory]
    [InlineData("a,", "a|")]
    [InlineData(",a", "|a")]
    [InlineData("", "")]
    public void Splits_into_pooled_builders(string text, string expected)
    {
        var pieces = new List<StringBuilder>();
        Assert.Equal(expected.Count(c => c == '|') + 1, StringUtils.StringSplitToPooledBuffers(text, ',', pieces));
        Assert.Equal(expected, string.Join('|', pieces));
        StringUtils.FreeStringBuilders(pieces);
    }

    [Fact]
    public void Edits_leave_shared_texts_alone()
    {
        const string shared = "\u00c0BC/d";
        string? text = shared;
        Assert.Equal("\u00c0bc/d", StringUtils.ToLower(ref text));
        StringUtils.ToUpper(ref text);
        // The second argument is a set of characters, not a word: the slash and the D each become
        // an underscore.
        StringUtils.Replace(ref text, "/D", '_');
        Assert.Equal("\u00c0BC__", text);
        // SetLength answers with the old length when it cuts, and with -1 when the text already
        // has the wanted length.
        Assert.Equal(5, StringUtils.SetLength(ref text, 2));
        Assert.Equal(-1, StringUtils.SetLength(ref text, 2));
        Assert.Equal("\u00c0B", text);
        Assert.Equal("\u00c0" + "BC/d", shared);
    }

    [Fact]
    public void Comparisons()
    {
        Assert.True(StringUtils.EndsWith_OrdinalIgnoreCase("FILE.TXT", ".txt") && StringUtils.StartsWith_OrdinalIgnoreCase("FILE", "fi"));
        Assert.False(StringUtils.EndsWith_OrdinalIgnoreCase("\u00c9", "\u00e9") || StringUtils.EndsWith_OrdinalIgnoreCase("a", "ba"));
        Assert.Equal("x", StringUtils.SelectNonEmpty("", null, "x", "y"));
        Assert.Null(StringUtils.SelectNonEmpty("", "", null));
        var sb = new StringBuilder("abcdefga");
        // The 1 is a lower bound; string.LastIndexOf would walk backwards from it and find index
        // 0.
        Assert.Equal((7, 0, -1), (StringUtils.LastIndexOf(sb, 'a', 1), StringUtils.IndexOf(sb, 'a'), StringUtils.IndexOf(sb, 'b', 2)));
        Assert.Equal("cde", StringUtils.Substring(sb, 2, 3).ToString());
    }

    [Fact]
    public void Escapes()
    {
        const string plain = "a\tb\"\u00e9\\n'", escaped = "a\\tb\\\"\u00e9\\\\n\\'";
        Assert.Equal(escaped, StringUtils.EncodeEscape(plain));
        Assert.Equal(plain, StringUtils.DecodeEscape(escaped));
        Assert.Equal("\\t", StringUtils.EncodeEscape(plain, 1, 2));
        // Decoding appends to the given builder, and both the unknown \x and the lone backslash at
        // the end stay as they are.
        Assert.Equal("<\n\\x\\", StringUtils.DecodeEscape("\\n\\x\\", new StringBuilder("<")));
        string untouched = new('x', 3);
        Assert.Same(untouched, StringUtils.EncodeEscape(untouched));
        Assert.Same(untouched, StringUtils.DecodeEscape(untouched));
        Assert.Throws<IndexOutOfRangeException>(() => StringUtils.EncodeEscape(plain, 0, 99));
    }

    [Fact]
    public void Codes()
    {
        Assert.Equal("\u00c3\u00a9", StringUtils.EncodeToUtf8("\u00e9"));
        Assert.Equal("\u00e9", StringUtils.DecodeFromUtf8("\u00c3\u00a9"));
        Assert.Equal(1024, StringUtils.EncodeToUtf8(new string('a', 1024)).Length);
        Assert.Throws<ArgumentException>(() => StringUtils.EncodeToUtf8(new string('a', 1025)));
        Assert.Throws<IndexOutOfRangeException>(() => StringUtils.DecodeFromUtf8(new string('a', 1025)));
        Assert.Equal("\\u41\\u4e2d", StringUtils.WordToUnicode("A\u4e2d"));
        Assert.Equal("A\u4e2d", StringUtils.UnicodeToWord("\\u41\\u4e2d\\ug\\u41"));
        Assert.All(["123456789", "123456789abcdef012"], code => Assert.Throws<OverflowException>(() => StringUtils.UnicodeToWord("\\u" + code)));
        Assert.Equal("900150983cd24fb0d6963f7d28e17f72", StringUtils.HashString_MD5("abc"));
        Assert.Equal(7, StringUtils.ByteLength("abc\u4e2d\u4e2d"));
        // A letter that is no hex digit is passed over before the number but ends it afterwards,
        // so the e in rest does not count.
        Assert.Equal((255UL, 1UL, 0UL), (StringUtils.ParseGUID("00ff-rest"), StringUtils.ParseGUID("G1"), StringUtils.ParseGUID("")));
    }

    [Fact]
    public void Colours()
    {
        Assert.Equal(new Color(255 * 0.003921569f, 128 * 0.003921569f, 0, 1), StringUtils.ParseColor24("#FF8000", 1));
        Assert.Equal(16 * 0.003921569f, StringUtils.ParseColor32("ff800010", 0).a);
        // From offset 2 just five digits are left, too few for three channels, which gives the
        // grey fallback.
        Assert.Equal(new Color(0.5f, 0.5f, 0.5f, 1), StringUtils.ParseColor24("#FF8000", 2));
    }
}
