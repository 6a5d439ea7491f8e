/*
 * Checks how a line of text is split into typed parameters, with types that are guessed or that a
 * format prescribes. Each case compares the list that comes out and, where given, a message that
 * has to be logged once.
 */
using System;
using System.Linq;
using Morvek.Game;

namespace Morvek.Tests.Types;

public class MessageTests
{
    [Theory]
    [InlineData("12, -3;1.5  True word", null, "Integer 12|Integer -3|Float 1.5|Bool True|String word", null)]
    [InlineData("7 1.2.3 8", "", "Integer 7", "Invalid paramter: 1.2.3")]
    [InlineData("1 2 3 x", "int, float, ...", "Integer 1|Float 2|Integer 3|String x", null)]
    [InlineData("a, b; c", "S", "String a, b; c", null)]
    [InlineData("2 0 no", "b b b", "Bool True|Bool False", "parse bool value failed!")]
    [InlineData("-1", "u", "", "parse uint value failed!")]
    [InlineData("-1", "u", "", "parse parameter failed: [-1]")]
    [InlineData("1", "x", "", "Invalid typename list! [x]")]
    [InlineData("1 2 3", "u", "UnsignedInteger 1", null)]
    [InlineData("1", "i i", "Integer 1", null)]
    public void A_line_is_read_as_parameters(string source, string? format, string expected, string? complaint)
    {
        using var log = new LogNotes();
        // The list starts with an entry that must be gone afterwards. When parsing fails at the
        // first value, the list is empty and not null.
        Message.Params? read = [(Message.DataType.Bool, false)];
        Message.ParseParams(ref read, source, format);
        Assert.Equal(expected, string.Join('|', read!.Select(one => FormattableString.Invariant($"{one.Type} {one.Value}"))));
        // One failure can log several messages: "-1" read as "u" has two cases, one for each
        // message.
        if (complaint != null) Assert.Equal(1, log.Count(complaint));
    }
}
