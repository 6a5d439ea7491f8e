using System;
using System.Collections.Generic;
using System.Runtime.ExceptionServices;
using Morvek.Base;

namespace Morvek.Modules.PatchSystem;

/// <summary>Long work of a routine, done on a worker thread while the loading screen goes on.</summary>
static class BackgroundWork
{
    /// <summary>Waits for the work. What it throws on the worker thread is thrown again here.</summary>
    internal static IEnumerable<float> Run(Action work)
    {
        ExceptionDispatchInfo? failure = null;
        using WorkerTask task = WorkerPool.Shared.Queue(() =>
        {
            try
            {
                work();
            }
            catch (Exception e)
            {
                failure = ExceptionDispatchInfo.Capture(e);
            }
        });
        while (!task.ended) yield return 0;
        failure?.Throw();
    }
}
