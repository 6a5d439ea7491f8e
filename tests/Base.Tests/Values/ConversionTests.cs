/*
 * Fixes what SValue returns when a value stored as one kind is read as another, with Dataset.Value
 * beside it where the two differ. Each test stores through Ctor or Set and compares the getters
 * with exact results. The rules depend on the source: integers wrap, floats are cut and held at
 * bounds, decimals throw when they do not fit, and kinds without a conversion read as zero.
 * Colours scale their channels between 0 to 1 and 0 to 255.
 */
using System;
using Engine;

namespace Morvek.Base.Tests.Values;

/// <summary>Reads of one kind as another.</summary>
public class ConversionTests
{
    [Fact]
    public void Integers_wrap()
    {
        SValue minus = SValue.Ctor(-1);
        Assert.Equal((255, '\uFFFF', uint.MaxValue, -1L, ulong.MaxValue),
            (minus.GetByte(), minus.GetChar(), minus.GetUInt32(), minus.GetInt64(), minus.GetUInt64()));
        // 300 is 256 + 44, so the low byte is 44.
        Assert.Equal((44, true), (SValue.Ctor((ushort)300).GetSByte(), SValue.Ctor((ushort)300).GetBoolean()));
        SValue high = SValue.Ctor(uint.MaxValue);
        Assert.Equal((-1, 4294967295L), (high.GetInt32(), high.GetInt64()));
        // Red lies in the lowest byte and alpha in the highest, hence 0x04030201.
        SValue colour = SValue.Ctor(new Color32(1, 2, 3, 4));
        Assert.Equal((0x04030201, new Vector4Int(1, 2, 3, 4)), (colour.GetInt32(), colour.GetVector4Int()));
        Assert.Equal(7, SValue.Ctor(new Vector3Int(7, 8, 9)).GetInt32());
    }

    /// <summary>
    /// Fractions are dropped first, so -1.5 becomes -1 and then wraps in the unsigned kinds. 3e9 is
    /// held at int.MaxValue, whose low 16 bits are all set, so the short reads -1. The infinities
    /// do not follow the large finite numbers: positive infinity gives int.MinValue as an int.
    /// </summary>
    [Theory]
    [InlineData(float.PositiveInfinity, int.MinValue, uint.MaxValue, 0, ushort.MaxValue, 255, long.MinValue, ulong.MaxValue)]
    [InlineData(float.NegativeInfinity, int.MinValue, 2147483648, 0, 0, 0, long.MinValue, 9223372036854775808)]
    [InlineData(float.NaN, 0, 0, 0, 0, 0, 0, 0)]
    [InlineData(3e9f, int.MaxValue, 3000000000, -1, ushort.MaxValue, 255, 3000000000, 3000000000)]
    [InlineData(-1.5f, -1, uint.MaxValue, -1, ushort.MaxValue, 255, -1, ulong.MaxValue)]
    public void Floats_are_cut_and_held_at_the_bounds(float from, int int32, uint uint32, short int16, ushort uint16, byte uint8, long int64, ulong uint64)
    {
        foreach (SValue v in (SValue[])[SValue.Ctor(from), SValue.Ctor((double)from), SValue.Ctor(new Color(from, 0, 0, 0))])
        {
            Assert.Equal((int32, uint32, int16, uint16, uint8, int64, uint64),
                (v.GetInt32(), v.GetUInt32(), v.GetInt16(), v.GetUInt16(), v.GetByte(), v.GetInt64(), v.GetUInt64()));
            // Not a number reads as 0 in the integers but still as true.
            Assert.True(v.GetBoolean());
        }
    }

    [Fact]
    public void Large_unsigned_numbers_become_floats_by_way_of_a_double()
    {
        // The number is 2^62 + 2^38 + 1, and floats lie 2^39 apart there, so it is just above the
        // midpoint and rounds up. The unsigned one passes through a double, which loses the 1; the
        // exact tie then goes to the even neighbour, 2^62.
        Assert.Equal(0x5E800001, BitConverter.SingleToInt32Bits(SValue.Ctor(4611686293305294849L).GetSingle()));
        Assert.Equal(0x5E800000, BitConverter.SingleToInt32Bits(SValue.Ctor(4611686293305294849UL).GetSingle()));
    }

    [Fact]
    public void Float_vectors_count_as_bits_in_a_value_and_as_numbers_in_an_entry()
    {
        var vector = new Vector2(1.5f, 2.5f);
        SValue value = SValue.Ctor(vector);
        // 1069547520 is the bit pattern of 1.5f. The colour takes 1.5 * 255 = 382 without its
        // fraction and keeps the low byte, 126; 2.5 gives 637 and so 125.
        Assert.Equal((1069547520, true, new Vector2Int(1, 2), new Color32(126, 125, 0, 0)),
            (value.GetInt32(), value.GetBoolean(), value.GetVector2Int(), value.GetColor32()));
        // Minus zero has its sign bit set, hence int.MinValue, yet it compares equal to zero and
        // reads as false.
        Assert.Equal((int.MinValue, false), (SValue.Ctor(new Vector2(-0f, 5)).GetInt32(), SValue.Ctor(new Vector2(-0f, 5)).GetBoolean()));
        Assert.Equal(1, SValue.Ctor(new Quaternion(1, 0, 0, 0)).GetInt32());

        var entry = new Dataset.Value(vector);
        Assert.Equal((1, 1.5f, true, new Color32(126, 125, 0, 0)), (entry.GetInt32(), entry.GetSingle(), entry.GetBoolean(), entry.GetColor32()));
    }

    enum Small : short { Below = -2 }

    [Fact]
    public void Enumerations_are_numbers_only_in_an_entry()
    {
        SValue value = default;
        value.Set(Small.Below);
        var entry = new Dataset.Value();
        entry.Set(Small.Below);
        // SValue hands the enumeration back by its own type but has no number for it; the entry
        // does, and wraps -2 to 65534 as a ushort.
        Assert.Equal((0, Small.Below), (value.GetInt32(), value.Get<Small>()));
        Assert.Equal((-2, 65534, true, Vector2.zero), (entry.GetInt32(), entry.GetUInt16(), entry.GetBoolean(), entry.GetVector2()));
    }

    [Fact]
    public void Decimals_throw_where_they_do_not_fit()
    {
        SValue value = SValue.Ctor(-2.7m), large = SValue.Ctor(300m);
        Assert.Equal((-2, new Color32(127, 0, 0, 0)), (value.GetInt32(), SValue.Ctor(0.5m).GetColor32()));
        Assert.Equal((0.1m, -1m, 18446744073709551615m),
            (SValue.Ctor(0.1f).GetDecimal(), SValue.Ctor(-1).GetDecimal(), SValue.Ctor(ulong.MaxValue).GetDecimal()));
        Assert.Throws<OverflowException>(() => large.GetByte());
        // Where a float's channel would wrap, a decimal out of range throws.
        Assert.Throws<OverflowException>(() => large.GetColor32());
        Assert.Throws<OverflowException>(() => SValue.Ctor(3e10m).GetVector2Int());
        Assert.Throws<OverflowException>(() => SValue.Ctor(float.NaN).GetDecimal());
    }

    [Fact]
    public void Colours_are_rounded_and_other_floats_cut()
    {
        SValue colour = SValue.Ctor(new Color(0.5f, 1.2f, -0.1f, 0.25f));
        // To Color32 a colour is rounded and clamped: 127.5 to 128, 306 to 255, -25.5 to 0. To
        // integers it is cut without a clamp.
        Assert.Equal((new Color32(128, 255, 0, 64), new Vector4Int(127, 306, -25, 63)), (colour.GetColor32(), colour.GetVector4Int()));
        Assert.Equal(new Color32(25, 51, 76, 102), SValue.Ctor(new Vector4(0.1f, 0.2f, 0.3f, 0.4f)).GetColor32());
        // A plain float is scaled, cut and wrapped: 2 * 255 = 510, less 256 is 254.
        Assert.Equal(new Color32(254, 0, 0, 0), SValue.Ctor(2f).GetColor32());
        Assert.Equal(new Color32(255, 0, 0, 0), SValue.Ctor(float.PositiveInfinity).GetColor32());
        Assert.Equal(new Color32(127, 0, 0, 0), SValue.Ctor(0.5).GetColor32());
        Assert.Equal(new Color32(255, 0, 0, 0), SValue.Ctor(true).GetColor32());
    }

    [Fact]
    public void Channels_count_to_255_in_integers_and_to_1_in_floats()
    {
        Assert.Equal(new Color(1, 0, 0, 0), SValue.Ctor(true).GetColor());
        Assert.Equal(new Color(1, 0, 0, 0), SValue.Ctor((byte)255).GetColor());
        Assert.Equal(new Color(0.5f, 0, 0, 0), SValue.Ctor(0.5).GetColor());
        // A decimal is divided by 255 like an integer, whereas the double above is taken as the
        // channel itself.
        Assert.Equal(new Color(0.5f / 255, 0, 0, 0), SValue.Ctor(0.5m).GetColor());
        Assert.Equal(new Color(1, 2, 3, 0), SValue.Ctor(new Vector3(1, 2, 3)).GetColor());
        Assert.Equal(new Quaternion(7, 0, 0, 0), SValue.Ctor(7).GetQuaternion());
    }

    [Fact]
    public void What_has_no_conversion_reads_as_zero()
    {
        // Text is not parsed, so 12 reads as 0.
        SValue text = SValue.Ctor("12"), pointer = SValue.Ctor((nint)5), rect = default;
        rect.Set(new Rect(1, 2, 3, 4));
        Assert.Equal((0, 0f, 0m, false, Vector4.zero), (text.GetInt32(), text.GetSingle(), text.GetDecimal(), text.GetBoolean(), text.GetVector4()));
        Assert.Equal((5, 5f, 5, 0u, Vector2.zero, default),
            (pointer.GetInt32(), pointer.GetSingle(), pointer.GetIntPtr(), pointer.GetUIntPtr(), pointer.GetVector2(), pointer.GetColor32()));
        Assert.Equal((new Rect(1, 2, 3, 4), Vector4.zero), (rect.GetRect(), rect.GetVector4()));
        // Four floats do not make a rectangle: neither kind reads as the other.
        Assert.Equal(default, SValue.Ctor(new Vector4(1, 2, 3, 4)).GetRect());
    }
}
