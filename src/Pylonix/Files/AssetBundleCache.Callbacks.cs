using System;
using System.Runtime.CompilerServices;
using Morvek.Base;

namespace Morvek.Pylonix;

// Functions of the game around the jobs; each call gives the one that was there before. Other modules find these by their names.
partial class AssetBundleCache
{
    static Func<WorkerTask, string, bool, string>? _OnBundlePreloadTaskCallback;
    static Action<WorkerTask>? _OnMainThreadResumeFromTaskCallback;
    static Func<WorkerTask, int, bool>? _OnMainThreadWaitTimeoutCallback;

    /// <summary>Gets a job, the path of a bundle and whether somebody waits, and answers the path to read. Runs on the workers.</summary>
    public static Func<WorkerTask, string, bool, string>? SetBundlePreloadTaskCallback(Func<WorkerTask, string, bool, string>? callback) => Exchange(ref _OnBundlePreloadTaskCallback, callback);

    /// <summary>Runs over and over while the main thread waits for a job.</summary>
    public static Action<WorkerTask>? SetMainThreadResumeFromTaskCallback(Action<WorkerTask>? callback) => Exchange(ref _OnMainThreadResumeFromTaskCallback, callback);

    /// <summary>Asked after each minute of waiting for a job; true gives up.</summary>
    public static Func<WorkerTask, int, bool>? SetMainThreadWaitTimeoutCallback(Func<WorkerTask, int, bool>? callback) => Exchange(ref _OnMainThreadWaitTimeoutCallback, callback);

    /// <summary>What a waiting main thread does for the workers: they may want room on the disk.</summary>
    internal static void _OnMainThreadResumeFromTaskWrapper(WorkerTask task)
    {
        BundleFileCache.FreeDiskSpace();
        if (_OnMainThreadResumeFromTaskCallback is { } resume) Utils.PCall(resume, task);
    }

    /// <summary>Whether to give up.</summary>
    internal static bool _OnMainThreadWaitTimeoutWrapper(WorkerTask task, int elapsedTimeInMS)
    {
        try
        {
            return _OnMainThreadWaitTimeoutCallback?.Invoke(task, elapsedTimeInMS) ?? true;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return true;
        }
    }

    static T? Exchange<T>(ref T? slot, T? callback, [CallerMemberName] string name = "") where T : Delegate => Install(ref slot, callback, name);
}
