using System;
using System.Runtime.CompilerServices;

namespace Morvek.Base;

/// <summary>
/// Spare instances of one class, reused instead of made anew. What happens to them on the way is up to the element type, which
/// installs the hooks. Main thread only.
/// </summary>
public sealed class SimplePool<T> where T : class
{
    public static readonly string PoolName = typeof(T).ToGenericTypeString();
    public static ref Func<T>? CreateInstance => ref _sharedInstance.m_create;
    /// <summary>Runs on every instance that is handed out.</summary>
    public static ref Action<T>? CtorFunc => ref _sharedInstance.m_ctor;
    /// <summary>Runs on every instance that comes back.</summary>
    public static ref Action<T>? DtorFunc => ref _sharedInstance.m_dtor;
    /// <summary>May refuse an instance that comes back.</summary>
    public static ref Func<T, bool>? DtorCheckFunc => ref _sharedInstance.m_dtorCheck;
    /// <summary>Runs on every spare that leaves the pool for good.</summary>
    public static ref Action<T>? ReleaseFunc => ref _sharedInstance.m_release;
    /// <summary>Bytes held by one spare.</summary>
    public static ref Func<T, int>? ElementSizeFunc => ref _sharedInstance.m_elementSize;

    static readonly SimplePool<T> _sharedInstance = new();

    static SimplePool() => SimplePoolSweeper.Register(
        PoolName, static () => sharedInstance.Clear(), static _ => sharedInstance.Visit(), static _ => sharedInstance.Visit(),
        static () => sharedInstance.GetTotalSize());

    // The hooks. Each use finds them sooner here than as static fields of a generic class.
    Func<T>? m_create;
    Action<T>? m_ctor, m_dtor, m_release;
    Func<T, bool>? m_dtorCheck;
    Func<T, int>? m_elementSize;

    readonly SimplePoolSettings m_settings = SimplePoolSettings.Default;
    int m_minCount;
    float m_sweepTimeout;
    long m_lastVisitMS = Utils.GetSystemTicksMS64();
    readonly Fx.Queue<T> m_queue = new();
    SimplePoolDebugger.Sample m_status;

    SimplePool()
    {
        m_status.PoolName = PoolName;
        m_status.SpareSize = GetTotalSize;
    }

    public static SimplePool<T> sharedInstance => _sharedInstance;

    public T Allocate()
    {
        if (m_queue.Count == 0) Add(Creator()?.Invoke() ?? CreateUnasked());
        T instance = m_queue.DequeueEnd();
        m_ctor?.Invoke(instance);
        m_minCount = Math.Min(m_minCount, m_queue.Count);
        m_status.TotalUsed++;
        return instance;
    }

    /// <summary>Takes an instance back and clears the caller's reference, unless the element type refuses it.</summary>
    public void Free(ref T? o)
    {
        if (o == null || !IsAccepted(o)) return;
        try
        {
            m_dtor?.Invoke(o);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        m_queue.Enqueue(o);
        o = null;
        m_status.SpareMax = Math.Max(m_status.SpareMax, m_queue.Count);
    }

    bool IsAccepted(T instance)
    {
        try
        {
            return m_dtorCheck == null || m_dtorCheck(instance);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return true;
        }
    }

    public void Preload(int count)
    {
        Func<T> create = Creator() ?? Activator.CreateInstance<T>;
        for (int i = 0; i < count; i++)
        {
            if (create() is { } instance) Add(instance);
        }
        m_status.SpareMax = Math.Max(m_status.SpareMax, m_queue.Count);
    }

    void Add(T instance)
    {
        m_queue.Enqueue(instance);
        m_status.TotalCreate++;
    }

    /// <summary>Element types install their hooks in their own static initialiser, which may not have run yet.</summary>
    Func<T>? Creator()
    {
        if (m_create == null) RuntimeHelpers.RunClassConstructor(typeof(T).TypeHandle);
        return m_create;
    }

    static T CreateUnasked()
    {
        var instance = Activator.CreateInstance<T>();
        const string Message = "SimplePool: there is no public parameterless ctor. you should specify a ctor for this pool: {0}";
        if (UDebug.enabled) ULogFile.Shared.instance.LogError(Message, typeof(T).FullName);
        else ULogFile.Shared.instance.LogWarning(Message, typeof(T).FullName);
        return instance;
    }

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

    /// <summary>Called by <see cref="SimplePoolSweeper"/> when it is this pool's turn, which can be many frames after the last time.</summary>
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
