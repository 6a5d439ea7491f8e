/*
 * Pins how array blocks are pooled: BlockPool rounds a request up to a power of two and passes it
 * to the BlockAllocator for that length, which holds the spares and trims them as time passes.
 * GetTotalSize covers spares only and adds a pointer's width to each block, so the literal totals
 * suppose a 64-bit process. Tests that touch the shared pool or the global debug switch put it
 * back at the end.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;

public class BlockPoolTests
{
    [Fact]
    public void Blocks_have_lengths_of_powers_of_two_and_are_counted()
    {
        var pool = new BlockPool<byte>();
        long allocated = MemoryHelper.TotalAllocated, saved = MemoryHelper.TotalSaved;
        byte[] small = pool.Allocate(3), large = pool.Allocate(100);

        Assert.Equal((4, 128), (small.Length, large.Length));
        // The figures fit 16 new blocks of 4 bytes and 32 of 128: 64 + 4096 = 4160 allocated, and
        // 4 + 128 = 132 served from them. The 46 spares left hold 4028 bytes, plus 46 * 8, which
        // is 4396.
        Assert.Equal((4160, 132), (MemoryHelper.TotalAllocated - allocated, MemoryHelper.TotalSaved - saved));
        Assert.Equal(4396, pool.GetTotalSize());

        byte[]? odd = new byte[48], foreign = new byte[64], mine = new byte[128];
        // A length of 48 is no power of two, so the caller keeps the reference. 64 would be valid,
        // but this pool has served no such length: the block is turned down, yet the reference is
        // cleared.
        Assert.Equal((false, false, true), (pool.Free(ref odd), pool.Free(ref foreign), pool.Free(ref mine)));
        Assert.Equal((48, null, null), (odd?.Length, foreign, mine));
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(-7, 0)]
    [InlineData(128, 128)]
    [InlineData(4097, 8192)]
    public void Size_is_rounded_up(int size, int length) => Assert.Equal(length, new BlockPool<byte>().Allocate(size).Length);

    [Fact]
    public void Block_given_back_twice_keeps_one_owner()
    {
        TestHost.Get();
        bool enabled = UDebug.SetEnable(true, false);
        var allocator = new BlockAllocator<byte>(16, 1);
        byte[] block = allocator.Allocate();

        Assert.True(allocator.Free(block));
        Assert.False(allocator.Free(block));
        // Had the second return been stored as well, both calls would hand out the same array.
        Assert.NotSame(allocator.Allocate(), allocator.Allocate());
        UDebug.SetEnable(enabled, false);
    }

    [Theory]
    [InlineData(10, 10)]
    [InlineData(11, 10)]
    [InlineData(15, 13)]
    [InlineData(25, 23)]
    [InlineData(35, 31)]
    public void Each_period_drops_a_tenth_of_the_unused_spares(int spares, int left)
    {
        var allocator = new BlockAllocator<byte>(16, spares);
        allocator.Tick(1);
        Assert.Equal(spares * 24, allocator.GetTotalSize());
        allocator.Tick(60);
        // The tenth is rounded half to even: 15 spares lose 2, 25 lose 2 and 35 lose 4. Ten spares
        // lose none.
        Assert.Equal(left * 24, allocator.GetTotalSize());
    }

    [Fact]
    public void A_very_long_block_is_not_kept()
    {
        var pool = new BlockPool<byte>();
        byte[]? block = pool.Allocate(20_000_000);
        Assert.True(pool.Free(ref block));
        Assert.Equal(0, pool.GetTotalSize());
        Assert.Equal(1 << 25, pool.Allocate(20_000_000).Length);
    }

    [Fact]
    public void Each_length_has_its_turn_whatever_the_number_of_pools()
    {
        int[] sizes = [4, 8, 16, 32, 64, 128];
        var swept = new HashSet<int>();
        foreach (int size in sizes)
        {
            BlockPool<ushort>.sharedInstance.Allocate(size);
            BlockPool<ushort>.sharedInstance.TryGet(size)!.sweeper = _ => swept.Add(size);
        }
        // If the frame number alone picked both the pool and the length, six pools with six
        // lengths would pair each pool with one length for ever, and the others would never be
        // swept.
        for (int frame = 0; frame < 10_000; frame++) SimplePoolSweeper.Sweep(frame);
        Assert.Equal(sizes, swept.Order());
        foreach (int size in sizes) BlockPool<ushort>.sharedInstance.TryGet(size)!.sweeper = null;
    }

    [Fact]
    public void Sweep_trims_the_allocator_whose_turn_it_is()
    {
        var pool = new BlockPool<byte>();
        foreach (int size in new[] { 4096, 2048, 1024 }) pool.Allocate(size);
        for (int i = 0; i < 9; i++) pool.TryGet(2048)!.Free(new byte[2048]);
        int before = pool.GetTotalSize();
        pool.Sweep(6);
        Assert.Equal(before, pool.GetTotalSize());
        pool.Sweep(7);
        Assert.Equal(before - 8 * (2048 + IntPtr.Size), pool.GetTotalSize());
    }
}
