/*
 * Checks format strings in the UTF-16 and UTF-8 builders against the same expected texts. The two
 * Format helpers use a builder for one call and turn a refused format into the word "failed",
 * which lets one table hold good and bad formats. Other tests hold a builder themselves, to see
 * several appends, a rollback or the allocations. Formatters are registered through static
 * methods, so they belong to the builder type and not to one builder.
 */
using System;
using System.Linq;

namespace Engine.Tests.Text;

public class TextBuilderTests
{
    enum Level { Low = 3 }

    readonly struct Id(int value)
    {
        public int Value => value;
        /// <summary>
        /// Would show up in the output if the registered formatter were passed over.
        /// </summary>
        public override string ToString() => "never used";
    }

    static string Format<T>(string format, T value)
    {
        using var text = new TextBuilder();
        return text.AppendFormat(format, value) ? text.ToString() : "failed";
    }

    static string FormatUtf8<T>(string format, T value)
    {
        using var text = new Utf8TextBuilder();
        return text.AppendFormat(format, value) ? text.ToString() : "failed";
    }

    /// <summary>
    /// The double nearest to 1.005 lies just below it, so two places give 1.00. A width pads on the
    /// left, a negative one on the right, and one smaller than the text cuts nothing. Values are
    /// passed as object here, unlike in the test of typed values.
    /// </summary>
    public static TheoryData<string, object?, string> Cases => new()
    {
        { "{0:f2}|{0}", 1.005, "1.00|1.005" },
        { "{0:x2} {0:x8} {0:x16} {0:x}", 10, "0a 0000000a 000000000000000a a" },
        { "{{{0}}}", 7, "{7}" },
        { "ü{0}", "é€", "üé€" },
        { "[{0}]", null, "[]" },
        { "{0,5}|{0,-5}|{0,1}|{0,6:f2}", 12, "   12|12   |12| 12.00" },
        { "{0,}", 1, "failed" },
        { "{0,x}", 1, "failed" },
        { "{1}", 1, "failed" },
        { "{0", 1, "failed" },
        { "0}", 1, "failed" },
        { "{}", 1, "failed" },
        { "{-1}", 1, "failed" },
        { "{0:q}", 1, "failed" },
        { "", 1, "" },
    };

    [Theory, MemberData(nameof(Cases))]
    public void Format_strings_replace_placeholders_or_fail_whole(string format, object? value, string expected)
    {
        Assert.Equal(expected, Format(format, value));
        Assert.Equal(expected, FormatUtf8(format, value));
    }

    [Fact]
    public void Typed_values_use_their_own_text()
    {
        Assert.Equal("True x Low (1.00, 2.00)", Format("{0}", true) + Format(" {0} ", 'x') + Format("{0} ", Level.Low) + Format("{0}", new Vector2(1, 2)));
        Assert.Equal("True x Low (1.00, 2.00)", FormatUtf8("{0}", true) + FormatUtf8(" {0} ", 'x')
            + FormatUtf8("{0} ", Level.Low) + FormatUtf8("{0}", new Vector2(1, 2)));
    }

    [Fact]
    public void Sixteen_arguments_in_any_order_and_from_an_array()
    {
        using var text = new TextBuilder();
        Assert.True(text.AppendFormat("{15}{0}{1}{14}{0}", 0, "a", 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14L, 'z'));
        // Adds 20 and 1 after the dash; before it stand z, 0, a, 14 and 0, which makes z0a140-201.
        Assert.True(text.AppendFormat("-{20}{1}", Enumerable.Range(0, 21).Select(i => (object?)i).ToArray()));
        Assert.Equal("z0a140-201", text.ToString());
    }

    [Fact]
    public void Long_texts_grow_the_buffer_and_an_argument_may_format_itself()
    {
        string part = new('x', 5000);
        Assert.Equal(part + part, Format("{0}{0}", part));
        // The var pattern always matches and only gives the lazy text a name. Its ToString formats
        // with a second builder while the first is still at work, so the two must not write to the
        // same buffer.
        Assert.Equal("<" + part + ">", Format("<{0}>", new Lazy<string>(() => Format("{0}", part)) is var lazy ? new Nested(lazy) : null));
    }

    sealed record Nested(Lazy<string> Inner)
    {
        public override string ToString() => Inner.Value;
    }

    [Fact]
    public void A_failing_argument_leaves_the_text_as_it_was()
    {
        using var text = new TextBuilder();
        text.Append("kept");
        // The 1 and the blank come before the argument that throws, so they have to be taken back
        // too.
        Assert.False(text.AppendFormat("{0} {1}", 1, new Nested(new(() => throw new InvalidOperationException()))));
        Assert.Equal("kept", text.ToString());
    }

    [Fact]
    public void Registered_formatters_write_their_type_with_the_number_format()
    {
        TextBuilder.RegisterFormatter((Id id, Span<char> to, out int written, ReadOnlySpan<char> format) =>
            TextBuilder.TryFormat(id.Value, to, out written, format));
        Utf8TextBuilder.RegisterFormatter((Id id, Span<byte> to, out int written, ReadOnlySpan<char> format) =>
            Utf8TextBuilder.TryFormat(id.Value, to, out written, format));
        // 42 is 2a in hexadecimal, filled up with zeros to eight digits.
        Assert.Equal("0000002a", Format("{0:x8}", new Id(42)));
        Assert.Equal("0000002a", FormatUtf8("{0:x8}", new Id(42)));
    }

    [Fact]
    public void Values_make_no_heap_objects()
    {
        for (int round = 0; ; round++)
        {
            long before = GC.GetAllocatedBytesForCurrentThread();
            using (var text = new TextBuilder())
                text.AppendFormat("{0} {1:f2} {2} {3} {4}", 1, 2.5f, Level.Low, new Vector3(1, 2, 3), DateTime.UnixEpoch);
            long used = GC.GetAllocatedBytesForCurrentThread() - before;
            // The first five rounds may allocate, for instance to fill caches; the sixth is the
            // one that counts.
            if (round < 5) continue;
            Assert.Equal(0, used);
            return;
        }
    }
}
