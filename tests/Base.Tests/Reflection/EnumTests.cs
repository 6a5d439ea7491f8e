/*
 * Tests how enum values become text and back: names for plain, aliased and flag enums, parsing,
 * shared boxes and the dump of a definition. The enums are built around the awkward cases, such as
 * two names for one value, a negative value and one too large for a long.
 */
using System;
using System.Linq;

namespace Morvek.Base.Tests.Values;

public class EnumTests
{
    enum Aliased { [Obsolete] Old = 1, New = 1, Other = 2, Neg = -1 }
    enum Mode { Zero, One }
    [Flags] enum Parts { A = 1, B = 2, C = 4, All = 7 }
    enum Huge : ulong { Small = 1, Top = ulong.MaxValue }

    [Fact]
    public void Values_print_their_current_name()
    {
        // Old and New share the value 1, and the name not marked obsolete wins. A value without a
        // name, such as 7, prints as its number.
        Assert.Equal(("New", "Neg", "7", "A, B"),
            (EnumInt32<Aliased>.ToString((Aliased)1), $"{new EnumInt32<Aliased>(-1)}", EnumInt32<Aliased>.ToString((Aliased)7),
             EnumInt32<Parts>.ToString((Parts)3)));
        Assert.Equal("Neg", EnumHelper.GetValues(typeof(Aliased))[3].name);
        Assert.Equal(0, EnumHelper.GetValues(typeof(string)).Length);
        // Top is beyond the range of int and long, and its slot has to read as nameless.
        Assert.Equal(["Small", null], Enumerable.Range(0, 2).Select(i => EnumHelper.GetValues(typeof(Huge))[i].name));
        Assert.Same(EnumInt32<Mode>.ToBoxed(Mode.One), EnumInt32<Mode>.ToBoxed(Mode.One));
        Assert.Equal($"enum Mode {{{Environment.NewLine}\tZero = 0,{Environment.NewLine}\tOne = 1,{Environment.NewLine}}}{Environment.NewLine}",
            EnumInt32<Mode>.DumpDefines());
    }

    [Theory]
    [InlineData("One", StringComparison.CurrentCulture, true)]
    [InlineData("one", StringComparison.CurrentCulture, false)]
    [InlineData("one", StringComparison.OrdinalIgnoreCase, true)]
    public void Names_are_parsed(string text, StringComparison comparison, bool found)
    {
        Assert.Equal(found, EnumInt32<Mode>.TryParse(text, out Mode mode, comparison));
        // A failed parse leaves the default, which is Zero here.
        Assert.Equal(found ? Mode.One : Mode.Zero, mode);
    }

    [Theory]
    [InlineData(5, false, "A | C")]
    [InlineData(5, true, "A | C ( 0x00000001 | 0x00000004 ) = 0x00000005")]
    [InlineData(0, true, "None")]
    [InlineData(8, true, "None (  ) = 0x00000008")]
    public void Flags_are_printed_bit_by_bit(int flags, bool withMasks, string text) =>
        Assert.Equal(text, StringUtils.EnumFlagsToString((Parts)flags, withMasks));
}
