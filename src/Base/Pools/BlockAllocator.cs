using System;

namespace Morvek.Base;

/// <summary>The spare blocks of one length. Main thread only.</summary>
public class BlockAllocator<T> where T : unmanaged
{
    public delegate void SweepAction(float dt);

    public static readonly int ElementSize = SysUnsafe.SizeOf<T>();

    /// <summary>Bytes. Longer blocks are rare, and would lie there unused for the rest of the run.</summary>
    const int LongestKept = 1 << 20;

    static readonly SimplePoolSettings s_trimming = new(60, 0.1f, 10);

    readonly int _blockSize;
    readonly int _maxBlockNum;
    readonly Fx.Queue<T[]> _freeBlocks;
    float _period;
    int _minLeftCountInPeriod;
    SimplePoolDebugger.Sample _statistics;

    public BlockAllocator(int blockSize, int maxBlock)
    {
        _blockSize = blockSize;
        _maxBlockNum = maxBlock > 0 ? maxBlock : 2;
        _freeBlocks = new Fx.Queue<T[]>(_maxBlockNum);
        for (int i = 0; i < _maxBlockNum; i++) AddNewBlock();
        _statistics.PoolName = typeof(T).Name;
        _statistics.SpareSize = GetTotalSize;
        _statistics.BlockCount = blockSize;
        _statistics.SpareMax = _freeBlocks.Count;
    }

    /// <summary>Called by a sweep in place of <see cref="TrimExcess"/>.</summary>
    public SweepAction? sweeper { get; set; }

    int BlockBytes => _blockSize * ElementSize;

    public T[] Allocate()
    {
        if (_freeBlocks.Count > 0) MemoryHelper.TotalSaved += BlockBytes;
        else AddNewBlock();
        T[] block = _freeBlocks.DequeueEnd();
        _minLeftCountInPeriod = Math.Min(_minLeftCountInPeriod, _freeBlocks.Count);
        _statistics.TotalUsed++;
        return block;
    }

    void AddNewBlock()
    {
        _freeBlocks.Enqueue(new T[_blockSize]);
        MemoryHelper.TotalAllocated += BlockBytes;
        _statistics.TotalCreate++;
    }

    public bool Free(T[] p)
    {
        if (p.Length != _blockSize || UDebug.enabled && IsSpare(p)) return false;
        if (BlockBytes > LongestKept) return true;
        _freeBlocks.Enqueue(p);
        _statistics.SpareMax = Math.Max(_statistics.SpareMax, _freeBlocks.Count);
        return true;
    }

    /// <summary>A block given back twice would get two owners, who overwrite each other; too slow to look for outside of debug mode.</summary>
    bool IsSpare(T[] block)
    {
        for (Fx.Queue<T[]>.Iterator i = _freeBlocks.Begin(); i; i.Next())
        {
            if (i.Value != block) continue;
            ULogFile.Shared.instance.LogError("{0}[{1}] was given back to its pool twice; the second time is ignored", typeof(T).Name, _blockSize);
            return true;
        }
        return false;
    }

    /// <summary>Drops the spares above the number that was made at once, newest first.</summary>
    public void TrimExcess()
    {
        if (_freeBlocks.Count <= _maxBlockNum) return;
        while (_freeBlocks.Count > _maxBlockNum)
        {
            _freeBlocks.DequeueEnd();
            _statistics.TotalDestory++;
        }
        _minLeftCountInPeriod = Math.Min(_minLeftCountInPeriod, _freeBlocks.Count);
        _freeBlocks.TrimExcess();
    }

    public void Sweep(float dt)
    {
        if (sweeper != null) sweeper(dt);
        else TrimExcess();
    }

    public void Tick(float dtTime)
    {
        if (_period > 0) _period -= dtTime;
        if (_period <= 0)
        {
            int count = s_trimming.CountToTrim(_freeBlocks.Count, _minLeftCountInPeriod);
            for (int i = 0; i < count; i++) _freeBlocks.Dequeue();
            _statistics.TotalDestory += count;
            MemoryHelper.TotalSaved -= count * BlockBytes;
            PeriodReset();
        }
        _statistics.CountTick(dtTime, _freeBlocks.Count);
    }

    void PeriodReset()
    {
        _minLeftCountInPeriod = int.MaxValue;
        _period = s_trimming.sweepInterval;
    }

    public void Clear() => _freeBlocks.Clear();

    /// <summary>Bytes held by the spares.</summary>
    public int GetTotalSize() => _freeBlocks.Count * (BlockBytes + IntPtr.Size);
}
