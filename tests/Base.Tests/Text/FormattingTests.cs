/*
 * Fixes what the text helpers return for good and for unfitting input. A format that does not
 * match its values comes back unchanged instead of throwing, sizes get a unit, lazy texts are
 * built when first read, and texts of numbers are shared.
 */
using System;
using System.Text;
using Morvek.Base;

namespace Morvek.Tests.Text;

public class FormattingTests
{
    [Fact]
    public void A_text_that_does_not_fit_its_values_stays_as_it_is()
    {
        Assert.Equal("{0}-{1}", StringUtils.FormatFast("{0}-{1}", 1));
        Assert.Equal("The login failed ({0}})", StringUtils.FormatFast("The login failed ({0}})", 1));
        Assert.Equal("", StringUtils.FormatFast(null, 1));
        Assert.Equal("{0}", StringUtils.FormatFast("{0}", (object?[]?)null));
        // Doubled braces stand for single ones, so the outer pairs leave one brace on each side of
        // the 7.
        Assert.Equal("{7}", StringUtils.FormatFast("{{{0}}}", 7));
        Assert.Equal("{0}", StringUtils.FormatFast("{0}"));
        var sb = new StringBuilder("a");
        Assert.Same(sb, StringUtils.AppendFormatFast(sb, "{5} ", 1));
        StringUtils.AppendFormatFast(sb, "{1}{0}", 'c', "b");
        Assert.Equal("a{5} bc", sb.ToString());
    }

    /// <summary>
    /// The unit is chosen before rounding: 1048575 is one byte short of 1 MB, stays in KB and is
    /// rounded up to 1024.00. The smallest long has no positive counterpart in its type, so its
    /// sign cannot simply be turned round.
    /// </summary>
    [Theory]
    [InlineData(0, "0 B")]
    [InlineData(1023, "1023 B")]
    [InlineData(1024, "1.00 KB")]
    [InlineData(1536, "1.50 KB")]
    [InlineData(-2048, "-2.00 KB")]
    [InlineData(1048575, "1024.00 KB")]
    [InlineData(1073741823, "1024.00 MB")]
    [InlineData(1073741824, "1.00 GB")]
    [InlineData(long.MinValue, "-8589934592.00 GB")]
    public void Memory_sizes(long size, string expected) => Assert.Equal(expected, StringUtils.FormatMemorySize(size));

    sealed class Counted
    {
        /// <summary>
        /// Counts the calls of ToString and shows the count: a text that was formatted a second
        /// time would read "2+2".
        /// </summary>
        public int Reads;
        public override string ToString() => (++Reads).ToString();
    }

    [Fact]
    public void Lazy_texts_are_made_once_on_the_first_read()
    {
        var arg = new Counted();
        var lazy = LazyFormatedString.Create("{0}+{1}", arg, 2);
        Assert.Equal(0, arg.Reads);
        Assert.Equal("1+2 1+2", $"{lazy.GetFormatedString()} {lazy}");
        Assert.Equal("12", LazyFormatedString.Concat(1, (string?)null, 2).GetFormatedString());
        // With an empty format the values are joined, as Concat does.
        Assert.Equal("12", LazyFormatedString.Create("", 1, 2).GetFormatedString());
        Assert.Equal("", LazyFormatedString.Create<string?>(null, null).GetFormatedString());
    }

    [Fact]
    public void Numbers_share_their_texts()
    {
        Assert.Same(StringUtils.IntToString(100), StringUtils.IntToString(100));
        Assert.Same(StringUtils.IntToString(-1), StringUtils.IntToString(-1));
        // Compares content only: a shared text that was stored for another number would show here.
        for (int i = 1000; i < 3000; i++) Assert.Equal(i.ToString(), StringUtils.IntToString(i));
    }
}
