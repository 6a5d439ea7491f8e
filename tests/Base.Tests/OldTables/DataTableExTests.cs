/*
 * Checks how entries of the extended table are written, read back and dumped. Writer<T> picks the
 * kind of an entry from the type T, and a reader of another kind gets a default. The tests fill
 * _array and _table directly, so they depend on both being there from the start.
 */
using Engine;
using Morvek.Base;
using DataType = Morvek.Base.DataTableEx.DataType;

namespace Morvek.Tests.OldTables;

public class DataTableExTests
{
    static DataTableEx.Value Entry<T>(T value)
    {
        var entry = new DataTableEx.Value();
        DataTableEx.Writer<T>.invoke(entry, value);
        return entry;
    }

    [Fact]
    public void Writers_choose_the_kind()
    {
        // The bits are kept and read as signed, so the largest uint becomes -1.
        Assert.Equal((DataType.Integer, -1d), (Entry(uint.MaxValue).valueType, Entry(uint.MaxValue).ToNumber()));
        Assert.Equal((DataType.Int64, "-1"), (Entry(ulong.MaxValue).valueType, Entry(ulong.MaxValue).ToString()));
        Assert.Equal((DataType.Double, 1.5), (Entry(1.5f).valueType, Entry(1.5f).ToNumber()));
        Assert.Equal(DataType.Vector4i, Entry(Vector4Int.one).valueType);
        Assert.Equal((DataType.UserData, (object)this), (Entry(this).valueType, Entry(this).ToUserData()));
    }

    [Fact]
    public void Vectors_and_colours_are_read_only_as_what_they_are()
    {
        DataTableEx.Value entry = Entry("text");
        // Replaces the text together with its kind; ToString gives an empty string afterwards.
        entry.Set(new Vector3(1, 2, 3));
        entry.Get(out Vector3 three);
        entry.Get(out Vector2 two);
        entry.Get(out Quaternion rotation);
        Entry(new Color(1, 2, 3, 4)).Get(out Color colour);
        Entry(7).Get(out Color32 bytes);
        // A mismatch leaves zero for vectors but identity for a rotation.
        Assert.Equal((new Vector3(1, 2, 3), Vector2.zero, Quaternion.identity), (three, two, rotation));
        Assert.Equal((new Color(1, 2, 3, 4), default), (colour, bytes));
        Assert.Equal(("", null), (entry.ToString(), entry.ToUserData()));
    }

    [Fact]
    public void The_dump_leaves_out_what_is_nil()
    {
        DataTableEx table = new(), nested = new();
        // Place 0 holds an entry that was never set, so the dump starts at [1].
        nested._array.AddRange([new(), Entry(3)]);
        table._table.Add("t", Entry(nested));
        table._table.Add("v", Entry(Vector2.one));
        // A vector has no text, so its name is listed with nothing after it.
        Assert.Equal("t:\n\n\t[1] = 3\n\nv = \n", table.ToString());
        table.Clear();
        Assert.Equal("", table.ToString());
    }
}
