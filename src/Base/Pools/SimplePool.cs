using System;
using System.Runtime.CompilerServices;

namespace Morvek.Base;

/// <summary>
/// Spare instances of one class, reused instead of made anew. What happens to them on the way is up to the element type, which
/// installs the hooks. Main thread only.
/// </summary>
public sealed partial class SimplePool<T> where T : class
{
    public static readonly string PoolName = typeof(T).ToGenericTypeString();
    public static Func<T>? CreateInstance;
    /// <summary>Runs on every instance that is handed out.</summary>
    public static Action<T>? CtorFunc;
    /// <summary>Runs on every instance that comes back.</summary>
    public static Action<T>? DtorFunc;
    /// <summary>May refuse an instance that comes back.</summary>
    public static Func<T, bool>? DtorCheckFunc;
    /// <summary>Runs on every spare that leaves the pool for good.</summary>
    public static Action<T>? ReleaseFunc;
    /// <summary>Bytes held by one spare.</summary>
    public static Func<T, int>? ElementSizeFunc;

    static readonly SimplePool<T> _sharedInstance = new();

    static SimplePool() => SimplePoolSweeper.Register(
        PoolName, static () => sharedInstance.Clear(), static frame => sharedInstance.Tick(frame),
        static frame => sharedInstance.Tick(frame), static () => sharedInstance.GetTotalSize());

    readonly SimplePoolSettings m_settings = SimplePoolSettings.Default;
    int m_minCount;
    float m_sweepTimeout;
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
        CtorFunc?.Invoke(instance);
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
            DtorFunc?.Invoke(o);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        m_queue.Enqueue(o);
        o = null;
        m_status.SpareMax = Math.Max(m_status.SpareMax, m_queue.Count);
    }

    static bool IsAccepted(T instance)
    {
        try
        {
            return DtorCheckFunc == null || DtorCheckFunc(instance);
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
    static Func<T>? Creator()
    {
        if (CreateInstance == null) RuntimeHelpers.RunClassConstructor(typeof(T).TypeHandle);
        return CreateInstance;
    }

    static T CreateUnasked()
    {
        var instance = Activator.CreateInstance<T>();
        const string Message = "SimplePool: there is no public parameterless ctor. you should specify a ctor for this pool: {0}";
        if (UDebug.enabled) ULogFile.Shared.instance.LogError(Message, typeof(T).FullName);
        else ULogFile.Shared.instance.LogWarning(Message, typeof(T).FullName);
        return instance;
    }
}
