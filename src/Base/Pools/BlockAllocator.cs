using System;

namespace Morvek.Base;

/// <summary>The spare blocks of one length. Main thread only.</summary>
public class BlockAllocator<T> where T : unmanaged
{
    public delegate void SweepAction(float dt);

    public static readonly int ElementSize = SysUnsafe.SizeOf<T>();

    static readonly SimplePoolSettings s_trimming = new(60, 0.1f, 10);

    readonly int m_blockSize;
    readonly int m_maxBlockNum;
    readonly Fx.Queue<T[]> m_freeBlocks;
    float m_period;
    int m_minLeftCountInPeriod;
    SimplePoolDebugger.Sample m_statistics;

    public BlockAllocator(int blockSize, int maxBlock)
    {
        m_blockSize = blockSize;
        m_maxBlockNum = maxBlock > 0 ? maxBlock : 2;
        m_freeBlocks = new Fx.Queue<T[]>(m_maxBlockNum);
        for (int i = 0; i < m_maxBlockNum; i++) AddNewBlock();
        m_statistics.PoolName = typeof(T).Name;
        m_statistics.SpareSize = GetTotalSize;
        m_statistics.BlockCount = blockSize;
        m_statistics.SpareMax = m_freeBlocks.Count;
    }

    /// <summary>Called by a sweep in place of <see cref="TrimExcess"/>.</summary>
    public SweepAction? sweeper { get; set; }

    int BlockBytes => m_blockSize * ElementSize;

    public T[] Allocate()
    {
        if (m_freeBlocks.Count > 0) MemoryHelper.TotalSaved += BlockBytes;
        else AddNewBlock();
        T[] block = m_freeBlocks.DequeueEnd();
        m_minLeftCountInPeriod = Math.Min(m_minLeftCountInPeriod, m_freeBlocks.Count);
        m_statistics.TotalUsed++;
        return block;
    }

    void AddNewBlock()
    {
        m_freeBlocks.Enqueue(new T[m_blockSize]);
        MemoryHelper.TotalAllocated += BlockBytes;
        m_statistics.TotalCreate++;
    }

    public bool Free(T[] p)
    {
        if (p.Length != m_blockSize || UDebug.enabled && IsSpare(p)) return false;
        m_freeBlocks.Enqueue(p);
        m_statistics.SpareMax = Math.Max(m_statistics.SpareMax, m_freeBlocks.Count);
        return true;
    }

    /// <summary>A block given back twice would get two owners, who overwrite each other; too slow to look for outside of debug mode.</summary>
    bool IsSpare(T[] block)
    {
        for (Fx.Queue<T[]>.Iterator i = m_freeBlocks.Begin(); i; i.Next())
        {
            if (i.Value != block) continue;
            ULogFile.Shared.instance.LogError("{0}[{1}] was given back to its pool twice; the second time is ignored", typeof(T).Name, m_blockSize);
            return true;
        }
        return false;
    }

    /// <summary>Drops the spares above the number that was made at once, newest first.</summary>
    public void TrimExcess()
    {
        if (m_freeBlocks.Count <= m_maxBlockNum) return;
        while (m_freeBlocks.Count > m_maxBlockNum)
        {
            m_freeBlocks.DequeueEnd();
            m_statistics.TotalDestory++;
        }
        m_minLeftCountInPeriod = Math.Min(m_minLeftCountInPeriod, m_freeBlocks.Count);
        m_freeBlocks.TrimExcess();
    }

    public void Sweep(float dt)
    {
        if (sweeper != null) sweeper(dt);
        else TrimExcess();
    }

    public void Tick(float dtTime)
    {
        if (m_period > 0) m_period -= dtTime;
        if (m_period <= 0)
        {
            int count = s_trimming.CountToTrim(m_freeBlocks.Count, m_minLeftCountInPeriod);
            for (int i = 0; i < count; i++) m_freeBlocks.Dequeue();
            m_statistics.TotalDestory += count;
            MemoryHelper.TotalSaved -= count * BlockBytes;
            PeriodReset();
        }
        m_statistics.CountTick(dtTime, m_freeBlocks.Count);
    }

    void PeriodReset()
    {
        m_minLeftCountInPeriod = int.MaxValue;
        m_period = s_trimming.sweepInterval;
    }

    public void Clear() => m_freeBlocks.Clear();

    /// <summary>Bytes held by the spares.</summary>
    public int GetTotalSize() => m_freeBlocks.Count * (BlockBytes + IntPtr.Size);
}
