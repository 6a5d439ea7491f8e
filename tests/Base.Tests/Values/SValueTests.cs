/*
 * Checks SValue, a variant that holds numbers, vectors, texts, enumerations, large structs and
 * objects. Set and Ctor store a value under its static type, Get reads back without conversion,
 * and Read converts between numbers. Many tests reuse one value for several kinds, since leftovers
 * of an earlier kind would spoil the equality, which for plain values goes by bytes.
 */
using System;
using Engine;

namespace Morvek.Base.Tests.Values;

public class SValueTests
{
    /// <summary>
    /// Gives the raw payload as hex without its trailing zeros, so an unused payload is the empty
    /// text and the int 5 is "05" on a little-endian machine. The trimming works on digits and not
    /// on bytes: a last byte of 0x10 would show as "1".
    /// </summary>
    static string Bytes(SValue value)
    {
        Dataset.PODValue raw = value.GetRawData();
        return Convert.ToHexString(System.Runtime.InteropServices.MemoryMarshal.AsBytes(new ReadOnlySpan<Dataset.PODValue>(in raw))).TrimEnd('0');
    }

    [Fact]
    public void Bytes_that_a_kind_does_not_use_are_zero()
    {
        // Sixteen bytes of FF come first, so that whatever a smaller kind fails to clear shows up
        // in the text.
        SValue value = SValue.Ctor(new Vector4Int(-1, -1, -1, -1));
        value.Set((sbyte)-1);
        Assert.Equal((SValue.DataType.SByte, "FF"), (value.Type, Bytes(value)));
        value.Set(true);
        Assert.Equal((SValue.DataType.Boolean, "01"), (value.Type, Bytes(value)));
        value.Set("text");
        Assert.Equal((SValue.DataType.String, ""), (value.Type, Bytes(value)));
        Assert.Equal("05", Bytes(SValue.Ctor(5)));
        // Having a value depends on the kind and not on the content: false and a null string both
        // count, nil does not.
        Assert.Equal((false, true, true), (SValue.nil.HasValue, SValue.Ctor(false).HasValue, SValue.Ctor((string?)null).HasValue));
    }

    [Fact]
    public void Exact_reads_do_not_convert()
    {
        SValue value = SValue.Ctor(5);
        // A Get with another type answers with the default of that type, even where the number
        // would fit.
        Assert.Equal((5, 0L, 0f, null), (value.Get<int>(), value.Get<long>(), value.Get<float>(), value.Get<object>()));
        Assert.Equal((5, 5L, 5f, true), (value.Read<int>(), value.Read<long>(), value.Read<float>(), value.Read<bool>()));
        Assert.Null(value.Read<string>());
        value.Set(DayOfWeek.Friday);
        // Friday is 5, but Get<int> still gives 0 because the enumeration is a type of its own.
        // Its id is negative, as for other enumerations over int.
        Assert.Equal((0, DayOfWeek.Friday, true), (value.Get<int>(), value.Get<DayOfWeek>(), (int)value.Type < 0));
    }

    [Fact]
    public void Large_plain_types_are_held_as_copies()
    {
        var box = new Bounds(Vector3.one, Vector3.one);
        SValue value = default;
        value.Set(box);
        // Bounds take 24 bytes and are held outside the raw payload, which therefore stays empty.
        // BoundsInt is another type and reads as its default.
        Assert.Equal((box, default(BoundsInt), ""), (value.GetBounds(), value.GetBoundsInt(), Bytes(value)));
        Assert.Equal(typeof(Bounds), value.GetHostType());
    }

    [Fact]
    public void Objects_are_read_as_their_base_types()
    {
        SValue value = default;
        value.Set(new ArgumentNullException("x"));
        Assert.NotNull(value.Get<ArgumentException>());
        Assert.True(value.IsTypeOf<Exception>());
        Assert.Null(value.Get<string>());
        // A null stored as a string counts as a value, but there is no object whose type could
        // match.
        value.Set<string?>(null);
        Assert.Equal((true, false), (value.HasValue, value.IsTypeOf<string>()));
    }

    [Fact]
    public void Array_views_keep_the_array_and_their_length()
    {
        int[] numbers = new int[10];
        SValue value = default;
        // The view covers 3 of the 10 elements. Read gives the same array back as a view or as a
        // whole, a wrong element type gives null, and Get does not find what Write stored.
        value.Write(new TArrayView<int>(numbers, 3));
        Assert.Equal((3, numbers), (value.Read<TArrayView<int>>().Length, value.Read<TArrayView<int>>().InternalData));
        Assert.Same(numbers, value.Read<TArray<int>>().InternalData);
        Assert.Null(value.Read<TArray<float>>().InternalData);
        Assert.Null(value.Get<TArrayView<int>>().InternalData);

        // The outer length counts the rows, 2 here, and the first row brings its own length of 10.
        value = SValue.Writer<TArrayView2D<int>>.invoke(new int[][] { numbers, [] });
        Assert.Equal((2, 10), (value.Read<TArrayView2D<int>>().Length, value.Read<TArrayView2D<int>>()[0].Length));
    }

    [Fact]
    public void Plain_values_are_equal_by_their_bytes()
    {
        static bool Same(SValue a, SValue b) => a.Equals(b);
        Assert.True(Same(SValue.Ctor(5), SValue.Ctor(5)) && !Same(SValue.Ctor(5), SValue.Ctor(5u)));
        // Two empty values are not equal, so Equals cannot serve as a test for emptiness.
        Assert.False(Same(default, default));
        // Comparing bytes turns the usual rules for floats round: NaN equals itself, while 0 and
        // -0 differ in their sign bit.
        Assert.True(Same(SValue.Ctor(float.NaN), SValue.Ctor(float.NaN)) && !Same(SValue.Ctor(0f), SValue.Ctor(-0f)));
        // The numbers are the same, but a decimal also stores its scale, 1 digit against 2.
        Assert.False(Same(SValue.Ctor(1.0m), SValue.Ctor(1.00m)));
        // The second text is a separate object, so strings are compared by content and not by
        // reference.
        Assert.True(Same(SValue.Ctor("abc"), SValue.Ctor(new string("abc"))) && !Same(SValue.Ctor("abc"), SValue.Ctor((string?)null)));
        Assert.True(Same(SValue.Ctor((string?)null), SValue.Ctor((string?)null)) && !Same(SValue.Ctor((string?)null), SValue.Ctor("abc")));
        SValue friday = default, monday = default;
        friday.Set(DayOfWeek.Friday);
        monday.Set(DayOfWeek.Monday);
        Assert.True(Same(friday, friday) && !Same(friday, monday));
    }

    [Fact]
    public void Texts_name_the_kind()
    {
        // Rect has no name among the kinds, so its text starts with the number of its id and hides
        // the content.
        SValue rect = default;
        rect.Set(new Rect(1, 2, 3, 4));
        (SValue, string)[] cases =
        [
            (default, "Null : null"),
            (SValue.Ctor(true), "Boolean : True"),
            (SValue.Ctor(-5), "Int32 : -5"),
            (SValue.Ctor('x'), "Char : x"),
            (SValue.Ctor(0.1f), "_IntegerEnd : 0.1"),
            (SValue.Ctor(2.5), "_SingleEnd : 2.5"),
            (SValue.Ctor(1.50m), "Decimal : 1.50"),
            (SValue.Ctor(new Vector3(1, 2, 3)), "Vector3 : (1.00, 2.00, 3.00)"),
            (SValue.Ctor(new Vector4Int(1, 2, 3, 4)), "Vector4Int : (1, 2, 3, 4)"),
            (SValue.Ctor(new Color32(255, 128, 0, 255)), "Color32 : RGBA(255, 128, 0, 255)"),
            (SValue.Ctor("abc"), "String : abc"),
            (SValue.Ctor((string?)null), "String : null"),
            (rect, $"{(int)TypeID<Rect>.ID} : <...>"),
        ];
        foreach ((SValue value, string text) in cases) Assert.Equal(text, value.ToString());
        // Floats change to the exponent form between 1e8 and 1e9 at the upper end, and between
        // 1e-4 and 1e-5 at the lower.
        Assert.Equal(["100000000", "1E+09", "0.0001", "1E-05"], Array.ConvertAll([1e8f, 1e9f, 1e-4f, 1e-5f], f => SValue.Ctor(f).ToString(false)));
    }
}
