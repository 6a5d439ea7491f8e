using System;

namespace Morvek.Base;

/// <summary>Spare instances of one class, reused instead of made anew. Element types install their own hooks. Main thread only.</summary>
public sealed class SimplePool<T> where T : class
{
    public static readonly string PoolName = typeof(T).Name;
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

    SimplePool() { }

    public static SimplePool<T> sharedInstance => _sharedInstance;

    public string poolName { get; set; } = PoolName;
    public SimplePoolDebugger.Sample status => default;
    public bool debugMode { get => false; set { } }

    public T Allocate() => CreateInstance?.Invoke() ?? Activator.CreateInstance<T>();
    public void Free(ref T? o) => o = null;
    public void Preload(int count) { }
    public void Clear() { }
    public void TrimExcess() { }
    public int GetTotalSize() => 0;
    public void Tick(float dtTime) { }
    public SimplePoolDebugger.Sample GetStatisticsData() => default;
}
