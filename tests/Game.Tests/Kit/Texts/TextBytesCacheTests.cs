/*
 * Checks who owns the native blocks of TextBytesCache: Add takes a block over if its number is
 * new, and otherwise leaves it to the caller to free. UnsafeMemoryStat shows that nothing remains
 * at the end.
 */
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace Game.Tests.Kit.Texts;

public unsafe class TextBytesCacheTests
{
    [Fact]
    public void Only_texts_that_nobody_has_to_read_any_more_are_collected()
    {
        TestHost.Get();
        TextBytesCache.Clear();
        long before = UnsafeMemoryStat.GetSize();
        // The blocks get the counts 0, 1 and 2, so the forced sweep collects just the first, while
        // the default one takes none.
        foreach (int number in new[] { 1, 2, 3 }) Assert.True(Add(number, refcount: number - 1, out _));
        Assert.Equal(3 * 36, UnsafeMemoryStat.GetSize() - before);
        Assert.Equal(0, TextBytesCache.Sweep(DataCacheSweepLevel.Default));
        Assert.Equal(1, TextBytesCache.Sweep(DataCacheSweepLevel.ForceCollect));
        Assert.Equal((1, false), TextBytesCache.TryGet(1, out TextBytesCache.RawData gone, true));
        Assert.True(gone.block == null);

        // Number 2 is taken, so the first block stays, with its count of 1.
        Assert.False(Add(2, 0, out TextBytesCache.RawData second));
        second.Free();
        second.Free();
        Assert.Equal((2, true), TextBytesCache.TryGet(2, out TextBytesCache.RawData first, true));
        Assert.Equal(("2", 1), (first.block->text.ToString(), first.block->refcount));
        TextBytesCache.Clear();
        Assert.Equal(before, UnsafeMemoryStat.GetSize());
    }

    static bool Add(int number, int refcount, out TextBytesCache.RawData data)
    {
        data = TextBytesCache.RawData.Malloc();
        (data.block->text, data.block->refcount) = (new FixedText32($"{number}"), refcount);
        return TextBytesCache.Add(number, ref data);
    }
}
