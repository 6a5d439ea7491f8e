using System;

namespace Morvek.Base;

public sealed partial class SimplePool<T>
{
    public string poolName
    {
        get => m_status.PoolName!;
        set => m_status.PoolName = string.IsNullOrEmpty(value) ? PoolName : value;
    }

    public SimplePoolDebugger.Sample status => m_status;
    public bool debugMode { get => false; set { } }
    public Fx.Queue<T> internalContainer => m_queue;

    public SimplePoolDebugger.Sample GetStatisticsData()
    {
        m_status.SpareAverage = m_status.FrameCount == 0 ? 0 : (int)((float)m_status.AdditiveSpare / m_status.FrameCount);
        m_status.SpareCurrent = m_queue.Count;
        return m_status;
    }

    /// <summary>Bytes held by the spares.</summary>
    public int GetTotalSize()
    {
        if (m_elementSize == null) return m_queue.Count * IntPtr.Size;
        int bytes = 0;
        for (Fx.Queue<T>.Iterator i = m_queue.Begin(); i; i.Next()) bytes += m_elementSize(i.Value);
        return bytes;
    }

    /// <summary>Drops every spare.</summary>
    public void Clear()
    {
        try
        {
            if (m_release == null) return;
            for (Fx.Queue<T>.Iterator i = m_queue.Begin(); i; i.Next()) m_release(i.Value);
        }
        finally
        {
            m_queue.Clear();
            m_queue.TrimExcess();
        }
    }

    public void TrimExcess() => m_queue.TrimExcess();

    /// <summary>The sweeper comes by when the pool's turn is, which can be many frames later.</summary>
    void Visit()
    {
        long now = Utils.GetSystemTicksMS64();
        Tick((now - m_lastVisitMS) * 0.001f);
        m_lastVisitMS = now;
    }

    /// <summary>Drops spares that stayed unused, the oldest first, whenever the interval has run out.</summary>
    public void Tick(float dtTime)
    {
        if (m_sweepTimeout > 0) m_sweepTimeout -= dtTime;
        if (m_sweepTimeout <= 0)
        {
            int count = m_settings.CountToTrim(m_queue.Count, m_minCount);
            for (int i = 0; i < count; i++)
            {
                T spare = m_queue.Dequeue();
                m_release?.Invoke(spare);
            }
            m_status.TotalDestory += count;
            m_minCount = int.MaxValue;
            m_sweepTimeout = m_settings.sweepInterval;
        }
        m_status.CountTick(dtTime, m_queue.Count);
    }
}
