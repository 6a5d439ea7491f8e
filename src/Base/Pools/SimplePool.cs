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
    public static ref Func<T>? CreateInstance => ref s_sharedInstance._create;
    /// <summary>Runs on every instance that is handed out.</summary>
    public static ref Action<T>? CtorFunc => ref s_sharedInstance._ctor;
    /// <summary>Runs on every instance that comes back.</summary>
    public static ref Action<T>? DtorFunc => ref s_sharedInstance._dtor;
    /// <summary>May refuse an instance that comes back.</summary>
    public static ref Func<T, bool>? DtorCheckFunc => ref s_sharedInstance._dtorCheck;
    /// <summary>Runs on every spare that leaves the pool for good.</summary>
    public static ref Action<T>? ReleaseFunc => ref s_sharedInstance._release;
    /// <summary>Bytes held by one spare.</summary>
    public static ref Func<T, int>? ElementSizeFunc => ref s_sharedInstance._elementSize;

    static readonly SimplePool<T> s_sharedInstance = new();

    // The hooks. Each use finds them sooner here than as static fields of a generic class.
    Func<T>? _create;
    Action<T>? _ctor, _dtor, _release;
    Func<T, bool>? _dtorCheck;
    Func<T, int>? _elementSize;

    readonly SimplePoolSettings _settings = SimplePoolSettings.Default;
    int _minCount;
    float _sweepTimeout;
    long _lastVisitMS = Utils.GetSystemTicksMS64();
    readonly Fx.Queue<T> _queue = new();
    SimplePoolDebugger.Sample _status;

    static SimplePool() => SimplePoolSweeper.Register(
        PoolName, static () => sharedInstance.Clear(), static _ => sharedInstance.Visit(), static _ => sharedInstance.Visit(),
        static () => sharedInstance.GetTotalSize());

    SimplePool()
    {
        _status.PoolName = PoolName;
        _status.SpareSize = GetTotalSize;
    }

    public static SimplePool<T> sharedInstance => s_sharedInstance;

    public T Allocate()
    {
        if (_queue.Count == 0) Add(Creator()?.Invoke() ?? CreateUnasked());
        T instance = _queue.DequeueEnd();
        _ctor?.Invoke(instance);
        _minCount = Math.Min(_minCount, _queue.Count);
        _status.TotalUsed++;
        return instance;
    }

    /// <summary>Takes an instance back and clears the caller's reference, unless the element type refuses it.</summary>
    public void Free(ref T? o)
    {
        if (o == null || !IsAccepted(o)) return;
        try
        {
            _dtor?.Invoke(o);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        _queue.Enqueue(o);
        o = null;
        _status.SpareMax = Math.Max(_status.SpareMax, _queue.Count);
    }

    bool IsAccepted(T instance)
    {
        try
        {
            return _dtorCheck == null || _dtorCheck(instance);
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
        _status.SpareMax = Math.Max(_status.SpareMax, _queue.Count);
    }

    void Add(T instance)
    {
        _queue.Enqueue(instance);
        _status.TotalCreate++;
    }

    /// <summary>Element types install their hooks in their own static initialiser, which may not have run yet.</summary>
    Func<T>? Creator()
    {
        if (_create == null) RuntimeHelpers.RunClassConstructor(typeof(T).TypeHandle);
        return _create;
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
        get => _status.PoolName!;
        set => _status.PoolName = string.IsNullOrEmpty(value) ? PoolName : value;
    }

    public SimplePoolDebugger.Sample status => _status;
    public bool debugMode { get => false; set { } }
    public Fx.Queue<T> internalContainer => _queue;

    public SimplePoolDebugger.Sample GetStatisticsData()
    {
        _status.SpareAverage = _status.FrameCount == 0 ? 0 : (int)((float)_status.AdditiveSpare / _status.FrameCount);
        _status.SpareCurrent = _queue.Count;
        return _status;
    }

    /// <summary>Bytes held by the spares.</summary>
    public int GetTotalSize()
    {
        if (_elementSize == null) return _queue.Count * IntPtr.Size;
        int bytes = 0;
        for (Fx.Queue<T>.Iterator i = _queue.Begin(); i; i.Next()) bytes += _elementSize(i.Value);
        return bytes;
    }

    /// <summary>Drops every spare.</summary>
    public void Clear()
    {
        try
        {
            if (_release == null) return;
            for (Fx.Queue<T>.Iterator i = _queue.Begin(); i; i.Next()) _release(i.Value);
        }
        finally
        {
            _queue.Clear();
            _queue.TrimExcess();
        }
    }

    public void TrimExcess() => _queue.TrimExcess();

    /// <summary>Called by <see cref="SimplePoolSweeper"/> when it is this pool's turn, which can be many frames after the last time.</summary>
    void Visit()
    {
        long now = Utils.GetSystemTicksMS64();
        Tick((now - _lastVisitMS) * 0.001f);
        _lastVisitMS = now;
    }

    /// <summary>Drops spares that stayed unused, the oldest first, whenever the interval has run out.</summary>
    public void Tick(float dtTime)
    {
        if (_sweepTimeout > 0) _sweepTimeout -= dtTime;
        if (_sweepTimeout <= 0)
        {
            int count = _settings.CountToTrim(_queue.Count, _minCount);
            for (int i = 0; i < count; i++)
            {
                T spare = _queue.Dequeue();
                _release?.Invoke(spare);
            }
            _status.TotalDestory += count;
            _minCount = int.MaxValue;
            _sweepTimeout = _settings.sweepInterval;
        }
        _status.CountTick(dtTime, _queue.Count);
    }
}
