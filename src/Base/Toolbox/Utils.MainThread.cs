using System;
using System.Threading;
using Engine;

namespace Morvek.Base;

partial class Utils
{
    static volatile int _mainThreadId;
    static volatile bool _hasMainThreadId;

    /// <summary>Whether the calling thread is the main thread, which its first own call records.</summary>
    public static bool CheckForMainThread()
    {
        int id = Environment.CurrentManagedThreadId;
        if (_hasMainThreadId) return _mainThreadId == id;
        if (Thread.CurrentThread.IsBackground || !MainThread.IsCurrent) return false;
        _mainThreadId = id;
        _hasMainThreadId = true;
        Debug.Log($"Save current main thread id: {id}");
        return true;
    }

    /// <summary>Records the calling thread as the main thread; false when it is another one.</summary>
    public static bool SaveMainThreadId()
    {
        if (CheckForMainThread()) return true;
        Debug.Log("Save main thread id failed.");
        return false;
    }

    /// <summary>The id of the main thread when that is the caller; any other thread gets 1 and an error on the console.</summary>
    public static int GetMainThreadId()
    {
        if (CheckForMainThread()) return _mainThreadId;
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        Debug.LogError("Get main thread id failed!");
        return 1;
    }

    /// <summary>As <see cref="GetMainThreadId"/>; false and -1 before the main thread is known.</summary>
    public static bool TryGetMainThreadId(out int id)
    {
        bool isKnown = _hasMainThreadId;
        id = isKnown ? GetMainThreadId() : -1;
        return isKnown;
    }
}
