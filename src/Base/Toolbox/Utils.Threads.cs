using System;
using System.Runtime.CompilerServices;
using System.Threading;
using Engine;

namespace Morvek.Base;

partial class Utils
{
    const int WaitSliceMS = 1000, SlicesPerReport = 30, MaxReportedSlice = 180;

    static volatile Func<WaitHandle, bool>? _waitTimeoutHandler;

    /// <summary>
    /// Runs the action on the main thread: at once when that is the caller, else queued. Then the call blocks for so many
    /// seconds, until it is done when negative, not at all when 0.
    /// </summary>
    public static void CallOnMainThread(Action? action, float timeout = -1)
    {
        if (action == null) return;
        if (CheckForMainThread()) PCall(action);
        else MainDispatcher.Queue(action).Wait(float.IsNaN(timeout) ? 0 : timeout);
    }

    /// <summary>Runs the function on the main thread and returns its result; the default value when it fails.</summary>
    public static T? CallOnMainThread<T>(Func<T>? function)
    {
        if (function == null || CheckForMainThread()) return PRCall<T?>(function, default);
        return Result(MainDispatcher.Queue(function));
    }

    /// <summary>Runs the action off the main thread: queued for a worker when the caller is the main thread, else at once.</summary>
    public static void CallOnThread(Action? action, bool waitDone = false)
    {
        if (action == null) return;
        if (!CheckForMainThread()) PCall(action);
        else WorkerPool.Shared.Queue(action).Wait(waitDone ? -1 : 0);
    }

    /// <summary>Runs the function off the main thread and returns its result; the default value when it fails.</summary>
    public static T? CallOnThread<T>(Func<T>? function)
    {
        if (function == null || !CheckForMainThread()) return PRCall<T?>(function, default);
        return Result(WorkerPool.Shared.Queue(function));
    }

    /// <summary>
    /// Waits until the handle is signalled; false when the time ran out or the time-out handler gave up. Every half a minute
    /// the handler is asked, and the first waits are reported with the caller's position.
    /// </summary>
    public static bool HandleWaitOne(
        WaitHandle? handle, int millisecondsTimeout = Timeout.Infinite, [CallerMemberName] string memberName = "",
        [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
    {
        if (handle == null) return true;
        int left = millisecondsTimeout;
        for (int n = 1; ; n++)
        {
            int slice = millisecondsTimeout < 0 ? WaitSliceMS : Math.Min(left, WaitSliceMS);
            if (handle.WaitOne(slice)) return true;
            if (n % SlicesPerReport == 0)
            {
                if (!PRCall(_waitTimeoutHandler, handle, true)) return false;
                if (n <= MaxReportedSlice)
                    ULogFile.Shared.instance.Log("WaitHandle.WaitOne timeout! ({0})\n{1}\n{2}:({3})", n, memberName, sourceFilePath, sourceLineNumber);
            }
            if (millisecondsTimeout >= 0 && (left -= slice) < 1) return false;
        }
    }

    /// <summary>Installs what decides, by returning false, to give up a long wait; returns the one before.</summary>
    public static Func<WaitHandle, bool>? SetWaitTimeoutHandler(Func<WaitHandle, bool>? handler)
    {
        Func<WaitHandle, bool>? previous = _waitTimeoutHandler;
        _waitTimeoutHandler = handler;
        ULogFile.Shared.instance.Log("SetWaitTimeoutHandler: {0}", handler);
        return previous;
    }

    static T? Result<T>(WorkerTask<T> task)
    {
        task.Wait();
        return task.result;
    }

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
