using System.Collections.Generic;
using System.Numerics;

namespace Morvek.Base;

/// <summary>
/// Hands out arrays whose lengths are powers of two, as long as the last user left them: nothing is cleared. Main thread only.
/// </summary>
public class BlockPool<T> where T : unmanaged
{
    public class Settings(int s, int n)
    {
        /// <summary>Elements in a block.</summary>
        public int blockSize = s;
        /// <summary>Blocks made at once, and what a trim leaves.</summary>
        public int maxBlockNum = n;
    }

    static readonly Dictionary<int, Settings> s_defaultSettings = MakeSettings(
        (4, 16), (8, 64), (16, 64), (32, 64), (64, 64), (128, 32), (256, 16), (512, 8), (1024, 4), (2048, 2), (4096, 2));
    static readonly BlockPool<T> s_sharedInstance = new();

    readonly Dictionary<int, BlockAllocator<T>> _pools = [];
    readonly List<BlockAllocator<T>> _poolList = [];
    int _visits;

    public BlockPool() => SimplePoolSweeper.Register(
        typeof(T).Name, static () => sharedInstance.Clear(), static frame => sharedInstance.SweepNext(frame),
        static frame => sharedInstance.Tick(frame), static () => sharedInstance.GetTotalSize());

    public static BlockPool<T> sharedInstance => s_sharedInstance;

    static Dictionary<int, Settings> MakeSettings(params (int size, int count)[] rows)
    {
        var settings = new Dictionary<int, Settings>();
        foreach ((int size, int count) in rows) settings.Add(size, new Settings(size, count));
        return settings;
    }

    /// <summary>A block of at least <paramref name="size"/> elements.</summary>
    public T[] Allocate(int size)
    {
        int length = Utils.AlignToBlock(size);
        if (!_pools.TryGetValue(length, out BlockAllocator<T>? allocator))
        {
            allocator = CreateAllocator(length);
            _pools.Add(length, allocator);
            _poolList.Add(allocator);
        }
        return allocator.Allocate();
    }

    /// <summary>Takes a block back and clears the caller's reference, unless no pool could ever hold the array.</summary>
    public bool Free(ref T[]? p)
    {
        if (p == null || !BitOperations.IsPow2(p.Length)) return false;
        T[] block = p;
        p = null;
        return _pools.TryGetValue(block.Length, out BlockAllocator<T>? allocator) && allocator.Free(block);
    }

    /// <summary>The allocator for blocks of at least <paramref name="size"/> elements, if there is one yet.</summary>
    public BlockAllocator<T>? TryGet(int size) => _pools.GetValueOrDefault(Utils.AlignToBlock(size));

    public virtual int GetTotalSize()
    {
        int bytes = 0;
        foreach (BlockAllocator<T> allocator in _poolList) bytes += allocator.GetTotalSize();
        return bytes;
    }

    public void Clear()
    {
        foreach (BlockAllocator<T> allocator in _poolList) allocator.Clear();
    }

    /// <summary>Sweeps the allocator whose turn it is in this frame; all of them for a negative number.</summary>
    public virtual void Sweep(int frameCount)
    {
        if (_poolList.Count == 0) return;
        if (frameCount >= 0)
        {
            _poolList[frameCount % _poolList.Count].Sweep(frameCount);
            return;
        }
        foreach (BlockAllocator<T> allocator in _poolList) allocator.Sweep(frameCount);
    }

    /// <summary>
    /// Takes the allocators in turn by a counter of its own. The number of the frame has already chosen this pool: by it, some allocators would never
    /// be reached.
    /// </summary>
    void SweepNext(int frameCount) => Sweep(frameCount < 0 ? frameCount : _visits++ & int.MaxValue);

    void Tick(int frameCount)
    {
        foreach (BlockAllocator<T> allocator in _poolList) allocator.Tick(frameCount);
    }

    static BlockAllocator<T> CreateAllocator(int size) =>
        s_defaultSettings.TryGetValue(size, out Settings? settings)
            ? new BlockAllocator<T>(settings.blockSize, settings.maxBlockNum)
            : new BlockAllocator<T>(size, 1);
}
