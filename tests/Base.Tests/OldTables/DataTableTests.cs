/*
 * Checks a table that holds entries by name and, apart from them, by index in an array that grows
 * as needed. Set, Add and Remove change entries, and Get converts what it finds to the type asked
 * for, giving a default where nothing fits. xUnit makes a new instance per test, so _table starts
 * out empty.
 */
using System;
using Engine;
using Morvek.Base;
using DataType = Morvek.Base.DataTable.DataType;

namespace Morvek.Tests.OldTables;

public class DataTableTests
{
    readonly DataTable _table = new();

    [Fact]
    public void A_new_table_is_empty_and_clear_makes_nothing()
    {
        _table.Clear();
        Assert.Equal((0, 0, ""), (_table.GetArrayCount(), _table.GetTableCount(), _table.ToString()));
        // Still null after Clear, so the part for names is made when first needed.
        Assert.Null(_table.GetTableKeys());
        Assert.Equal("", _table.GetString("a"));
        // Set refuses a negative index by returning false, whereas Remove throws for one.
        Assert.False(_table.Set(-1, 1));
        Assert.False(_table.Remove(0));
    }

    [Fact]
    public void Empty_slots_count_but_read_as_absent()
    {
        // Setting place 5 also creates the places 0 to 4, which count but are empty.
        _table.Set(5, 7);
        Assert.Equal((6, 0, 7), (_table.GetArrayCount(), _table.Get<int>(2), _table.Get<int>(5)));
        // An empty place is not found even when Nil is asked for.
        Assert.False(_table.Contains(2, DataType.Nil));
        _table.Remove(5);
        _table.Remove(4);
        // The shared empty entry must not be written.
        _table.Set(5, 8);
        // If Set had written into the shared entry, place 4 would read 8 too.
        Assert.Equal((8, 0), (_table.GetInteger(5), _table.GetInteger(4)));
        // Place 6 lies just past the end, which is refused without an exception.
        Assert.False(_table.Remove(6));
        Assert.Throws<ArgumentOutOfRangeException>(() => _table.Remove(-1));
        Assert.Equal(8, new DataTable(_table).GetInteger(5));
    }

    [Fact]
    public void Add_keeps_names_and_overwrites_places()
    {
        Assert.True(_table.Add("a", 1));
        Assert.False(_table.Add("a", 2));
        Assert.True(_table.Add(0, 1) && _table.Add(0, 2));
        Assert.Equal((1, 2), (_table.GetInteger("a"), _table.GetInteger(0)));
        DataTable.Value? entry = _table.GetValue("a");
        _table.Set("a", "text");
        // Set writes into the entry that is there, so a caller holding it sees the new value.
        Assert.Same(entry, _table.GetValue("a"));
        // A null under a name stays as an entry, but a null at an index leaves the place empty, as
        // the two TryGet calls show.
        _table.Set("none", (object?)null);
        _table.Set(1, (object?)null);
        Assert.True(_table.TryGet("none", out object? _));
        Assert.False(_table.TryGet(1, out object? _));
    }

    [Fact]
    public void Integers_keep_their_bits()
    {
        _table.Set("u", uint.MaxValue);
        // Stored as the int -1; reading it as a long extends the sign.
        Assert.Equal((-1, uint.MaxValue, -1L), (_table.GetInteger("u"), _table.Get<uint>("u"), _table.Get<long>("u")));
        _table.Set("b", (byte)200);
        // Narrowing keeps the low 8 bits: 200 - 256 = -56 here, and 300 - 256 = 44 below.
        Assert.Equal(-56, _table.Get<sbyte>("b"));
        _table.Set("i", 300);
        Assert.Equal(44, _table.Get<byte>("i"));
        _table.Set("c", 'A');
        Assert.True(_table.Contains("c", DataType.Integer) && _table.GetInteger("c") == 65);
        _table.Set("v", new Vector2(1, 2));
        Assert.Equal((new Vector2(1, 2), Vector2.zero, "null", 0),
            (_table.Get<Vector2>("v"), _table.Get<Vector2>("i"), _table.GetString("v"), _table.GetNumber("v")));
    }

    /// <summary>
    /// Fractions are cut towards zero. NaN gives 0 and both infinities give the smallest value, but
    /// 1e10 is held at int.MaxValue. A long gives its low 32 bits, so (1L &lt;&lt; 32) + 5 becomes
    /// 5. Text may have spaces around a number and "true" in any case.
    /// </summary>
    [Theory]
    [InlineData(2.9, 2, 2, true)]
    [InlineData(-2.9, -2, -2, true)]
    [InlineData(double.NaN, 0, 0, true)]
    [InlineData(double.PositiveInfinity, int.MinValue, long.MinValue, true)]
    [InlineData(double.NegativeInfinity, int.MinValue, long.MinValue, true)]
    [InlineData(1e10, int.MaxValue, 10000000000, true)]
    [InlineData(" 42 ", 42, 42, false)]
    [InlineData("TRUE", 0, 0, true)]
    [InlineData("yes", 0, 0, false)]
    [InlineData(null, 0, 0, false)]
    [InlineData(true, 1, 1, true)]
    [InlineData((1L << 32) + 5, 5, (1L << 32) + 5, true)]
    public void Entries_convert_themselves(object? value, int integer, long wide, bool flag)
    {
        var entry = new DataTable.Value();
        var extended = new DataTableEx.Value();
        // The value arrives boxed, so it is unboxed here to reach the overload for its type. Null
        // falls through to the string overload.
        switch (value)
        {
            case double number: entry.Set(number); extended.Set(number); break;
            case bool boolean: entry.Set(boolean); extended.Set(boolean); break;
            case long number: entry.Set(number); extended.Set(number); break;
            default: entry.Set((string?)value); extended.Set((string?)value); break;
        }
        Assert.Equal((integer, wide, flag, integer), (entry.ToInteger(), entry.ToInt64(), entry.ToBoolean(), extended.ToInteger()));
    }

    [Fact]
    public void Types_that_are_not_known_are_user_data()
    {
        _table.Set("time", TimeSpan.FromSeconds(1));
        _table.Set("list", new int[3]);
        Assert.Equal(TimeSpan.FromSeconds(1), _table.Get<TimeSpan>("time"));
        Assert.Same(_table.GetUserData("list"), _table.Get<int[]>("list"));
        // User data of the wrong type throws, whereas an entry of another kind, like the integer
        // below, gives the default.
        Assert.Throws<InvalidCastException>(() => _table.Get<Version>("list"));
        _table.Set("i", 1);
        Assert.Equal(default, _table.Get<TimeSpan>("i"));
    }

    [Fact]
    public void Copies_have_nested_tables_of_their_own()
    {
        var nested = new DataTable();
        nested.Set("x", 1);
        _table.Set("t", nested);
        _table.Set("o", (object)this);
        var copy = new DataTable(_table);
        // Changes the copy's nested table; the original must still read 1. User data, by contrast,
        // is shared by reference.
        copy.GetTable("t")!.Set("x", 2);
        Assert.Equal(1, nested.GetInteger("x"));
        Assert.Same(this, copy.GetUserData("o"));
    }

    [Fact]
    public void The_dump_indents_nested_tables()
    {
        var nested = new DataTable();
        nested.Set("b", 7);
        _table.Set("a", 1);
        _table.Set(0, true);
        // Leaves place 1 empty, and the dump skips it.
        _table.Set(2, nested);
        Assert.Equal("a = 1\n\n[0] = True\n[2]:\n\tb = 7\n\n", _table.ToString());
        _table.Clear();
        // Stored as object, the table counts as user data and is shown by its type name, so a
        // table that holds itself does not make the dump recurse.
        _table.Set("me", (object)_table);
        Assert.Equal("me = Morvek.Base.DataTable\n", _table.ToString());
    }
}
