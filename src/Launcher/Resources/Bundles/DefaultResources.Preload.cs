/*
 * Runs the loading of the default bundles as a coroutine and keeps its timing, status and loading
 * priority. Preload calls Begin, steps through LoadDefaultBundles, disposes the loaders, waits
 * while failed downloads hold it, and then calls End. _hasAllBundles carries the outcome from the
 * loading steps to End, which turns it into Loaded or Failed. Begin must come first, because the
 * clean-up gives back the priority that Begin pushed.
 */
using System;
using System.Collections;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using PlumeGame;
using BackgroundLoadingPriority = Morvek.Base.EngineUtils.BackgroundLoadingPriority;

namespace Launcher;

public sealed partial class DefaultResources
{
    const string Key_LoadingTime = "DEFAULT_RESOURCES_LOADING_TIME";
    const float UsualLoadingTime = 10, NoticedDifference = 1;

    static readonly WaitForEndOfFrame s_endOfFrame = new();

    bool _hasAllBundles;

    /// <summary>Loads the default bundles while the loading screen shows. It ends with a status above 9999, whatever happens.</summary>
    public IEnumerator Preload(List<ID64>? stepTimers)
    {
        Begin();
        List<WWWLoaderImp>? loaders = [];
        // The steps are driven by hand because C# allows no yield return inside a try block that
        // has a catch; TryMoveNext does the catching instead.
        IEnumerator steps = LoadDefaultBundles(loaders).GetEnumerator();
        try
        {
            while (TryMoveNext(steps)) yield return steps.Current;
        }
        finally
        {
            // Also when the game is closed meanwhile.
            _UnloadWWWList(ref loaders);
        }
        if (!_hasAllBundles) WebGameProgressor.Post(GAPoints.Event.DefaultResources_Loading_Failed);
        Resources.UnloadUnusedAssets();
        // Brings the clock up to date before a wait that may last long; End sets it once more.
        m_loadingNowTime = TimeNow();
        while (IsHeldByFailedDownloads()) yield return s_endOfFrame;
        End();
        KillAllDeferredActions(stepTimers);
    }

    /// <summary>
    /// An exception is logged and ends the steps as if they had run out, so Preload still reaches
    /// End.
    /// </summary>
    static bool TryMoveNext(IEnumerator steps)
    {
        try
        {
            return steps.MoveNext();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    public static void KillAllDeferredActions(List<ID64>? timeoutActionIds)
    {
        foreach (ID64 id in timeoutActionIds ?? []) DeferredActionQueue.Cancel(id);
    }

    /// <summary>
    /// Registers the loader in the container at once, so that the finally block in Preload disposes
    /// it even when a later step throws.
    /// </summary>
    static WWWLoaderImp NewWWW(List<WWWLoaderImp> container, string url, BundleInfoList.Info published = default)
    {
        var loader = new WWWLoaderImp(url, published);
        container.Add(loader);
        return loader;
    }

    void Begin()
    {
        WebGameProgressor.Post(GAPoints.Event.DefaultResources_Start);
        m_totalLoadingTime = LocalPrefs.GetFloat(Key_LoadingTime, UsualLoadingTime);
        (m_status, _hasAllBundles) = (Status.None, false);
        m_loadingStartTime = m_loadingNowTime = TimeNow();
        // The question keeps the engine's own level as the one to go back to.
        _ = BackgroundLoadingPriority.current;
        (m_backgroundLoadingPriorityKey, _) = BackgroundLoadingPriority.Push(ThreadPriority.High, BackgroundLoadingPriority.Mode.Replace);
    }

    void End()
    {
        m_loadingNowTime = TimeNow();
        float elapsed = m_loadingNowTime - m_loadingStartTime;
        // Only a complete run whose time differs by a second or more is stored as the next
        // estimate: with 10 expected, 10.6 writes nothing and 12 is saved. A failed run leaves the
        // old estimate alone.
        if (_hasAllBundles && Math.Abs(elapsed - m_totalLoadingTime) >= NoticedDifference)
        {
            LocalPrefs.SetFloat(Key_LoadingTime, elapsed);
            LocalPrefs.Save();
        }
        m_totalLoadingTime = elapsed;
        m_status = _hasAllBundles ? Status.Loaded : Status.Failed;
        if (!_hasAllBundles) return;
        ULogFile.Shared.instance.Log("DefaultResources: Preload done.");
        WebGameProgressor.Post(GAPoints.Event.DefaultResources_Loading_Succeeded);
    }

    /// <summary>
    /// Also ends the high loading priority, so it no longer applies during the wait for failed
    /// downloads.
    /// </summary>
    void _UnloadWWWList(ref List<WWWLoaderImp>? wwwList)
    {
        foreach (WWWLoaderImp loader in wwwList ?? []) loader.Dispose();
        wwwList = null;
        m_backgroundLoadingPriorityKey.Dispose();
    }
}
