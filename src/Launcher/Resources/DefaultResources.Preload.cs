/*
 * Brings the manifest, the bundle list and then the bundles of the manifest's assets into memory,
 * driven by whoever runs the enumerator of Preload. Begin resets the state and raises the loading
 * priority, LoadDefaultBundles does the work through nested iterators, and End turns the outcome
 * into the final status. The steps report failure not by a return value but by what they leave
 * behind: m_manifest, the entries of m_loadedBundles and finally _hasAllBundles. The loaders share
 * one list, which Preload disposes however the steps ended.
 */
using System;
using System.Collections;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using PlumeGame;
using BackgroundLoadingPriority = Morvek.Base.EngineUtils.BackgroundLoadingPriority;
using BundleInfo = Launcher.AssetBundleManifest.BundleInfo;

namespace Launcher;

public sealed partial class DefaultResources
{
    const string Key_LoadingTime = "DEFAULT_RESOURCES_LOADING_TIME";
    /// <summary>
    /// The first stands in for the duration while none is saved; a new duration is saved only when
    /// it is off by at least the second.
    /// </summary>
    const float UsualLoadingTime = 10, NoticedDifference = 1;

    const string ManifestName = "DefaultAssetBundleManifest.json", DebugManifestName = "DefaultAssetBundleManifest_Debug.json", BundleInfoName = "BundleInfo.json";
    const int MostFetchesAtOnce = 4;

    static readonly WaitForEndOfFrame s_endOfFrame = new();

    /// <summary>
    /// False from Begin until LoadDefaultBundles has got through, so an early exit or an exception
    /// counts as failure without being marked as one.
    /// </summary>
    bool _hasAllBundles;

    /// <summary>Loads the default bundles while the loading screen shows. It ends with a status above 9999, whatever happens.</summary>
    public IEnumerator Preload(List<ID64>? stepTimers)
    {
        Begin();
        List<WWWLoaderImp>? loaders = [];
        // Nothing runs yet: the iterator's body starts with the first MoveNext, so its exceptions
        // come out inside TryMoveNext.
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
        m_loadingNowTime = TimeNow();
        while (_expansions.HoldsStart()) yield return s_endOfFrame;
        // The final status is set only here, after the wait for the expansions; that wait counts
        // in the measured time too, as End reads the clock again.
        End();
        KillAllDeferredActions(stepTimers);
    }

    /// <summary>
    /// C# allows no yield return in a try block with a catch, so a single step is guarded here;
    /// exceptions of nested iterators pass through the same call. False means finished or failed
    /// alike, and _hasAllBundles tells which.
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
    /// Puts the loader into the container before anyone waits for it, so that it is disposed even
    /// when the steps stop midway.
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
        // The duration of a failed run says nothing about a full one and is not saved. With 10
        // saved, a run of 10.6 leaves the value alone and one of 12 replaces it. This has to come
        // before m_totalLoadingTime is overwritten.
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
    /// Also gives back the priority that Begin pushed, so it belongs after the last wait for a
    /// loader.
    /// </summary>
    void _UnloadWWWList(ref List<WWWLoaderImp>? wwwList)
    {
        foreach (WWWLoaderImp loader in wwwList ?? []) loader.Dispose();
        wwwList = null;
        m_backgroundLoadingPriorityKey.Dispose();
    }

    /// <summary>Everything that can fail; it sets <see cref="_hasAllBundles"/> as its last deed.</summary>
    IEnumerable LoadDefaultBundles(List<WWWLoaderImp> loaders)
    {
        string root = ResourceLocations.GetBundleRootURL(m_downloadURL);
        ULogFile.Shared.instance.Log("DefaultResources: Preload start, root: '{0}'", root);
        foreach (object? wait in LoadManifest(root, loaders)) yield return wait;
        foreach (object? wait in LoadBundleInfo(root, loaders)) yield return wait;
        if (m_manifest == null)
        {
            ULogFile.Shared.instance.LogError("Load default AssetBundleManifest failed!");
            yield break;
        }
        // The map and the reference to it are made together, as MakeReference hands the latter to
        // the asset records as owner; CloseAssetBundles drops both.
        if (m_loadedBundles == null) m_loadedCacheRef = Veakref.Alloc(m_loadedBundles = []);
        // Load turns to the bundles only when this map exists; assets that were loaded earlier
        // stay in it.
        m_loadedAssets ??= [];
        foreach (string asset in m_manifest.allAssets)
        {
            BundleInfo bundle = m_manifest.Find(asset)!;
            // Dependencies come before the bundle that needs them, in groups: 10 of them make 4, 4
            // and 2. Without a list the comparison with null is false and the loop is skipped.
            for (int first = 0; first < bundle.deps?.Count; first += MostFetchesAtOnce)
            {
                List<BundleInfo> group = bundle.deps.GetRange(first, Math.Min(MostFetchesAtOnce, bundle.deps.Count - first));
                foreach (object? wait in LoadGroup(root, group, loaders)) yield return wait;
                // LoadGroup just stops at a failure, so the map is asked whether the whole group
                // arrived.
                if (group.Find(needed => !IsLoaded(needed)) is not { } missing) continue;
                ULogFile.Shared.instance.LogError("Load Bundle failed! path = '{0}'", missing.id);
                yield break;
            }
            foreach (object? wait in LoadGroup(root, [bundle], loaders)) yield return wait;
            if (IsLoaded(bundle)) continue;
            ULogFile.Shared.instance.LogError("Load Bundle failed! path = {0}, encrypted = {1}", $"{root}/{bundle.fileName}", bundle.encrypted);
            yield break;
        }
        _hasAllBundles = true;
    }

    bool IsLoaded(BundleInfo bundle) => m_loadedBundles!.ContainsKey(bundle.guid);

    IEnumerable LoadManifest(string root, List<WWWLoaderImp> loaders)
    {
        bool isPackaged = StreamingAssetsPackage.containsAssetBundle;
        // The other name is the fallback. For each name the local copy comes first, then either
        // the package or the server, never both.
        foreach (string name in EngineUtils.isDebugBuild ? (string[])[DebugManifestName, ManifestName] : [ManifestName, DebugManifestName])
        {
            // A patch that was broken off can leave a part of the file.
            string path = InCopy(name);
            if (File.Exists(path) && TakeManifest(File.ReadAllText(path), path)) yield break;
            if (isPackaged)
            {
                if (TakeManifest(ReadPackageText($"{AssetBundles}/{name}"), $"{AssetBundles}/{name}")) yield break;
                continue;
            }
            WWWLoaderImp loader = Fetch($"{root}/{name}", loaders);
            yield return loader;
            if (TakeManifest(TextOf(loader), loader.url)) yield break;
        }
    }

    /// <summary>
    /// Empty text is how the readers report a failed fetch, so it is refused without a log entry.
    /// m_manifest is replaced only after the text was parsed, so a bad candidate leaves it as it
    /// was.
    /// </summary>
    bool TakeManifest(string text, string path)
    {
        var manifest = new AssetBundleManifest();
        if (text.Length == 0) return false;
        if (!manifest.Load(text))
        {
            ULogFile.Shared.instance.LogError("DefaultResources: '{0}' is not used", path);
            return false;
        }
        m_manifest = manifest;
        _contents.Set(ManifestName, ContentStates.Ready);
        ULogFile.Shared.instance.Log("DefaultResources: AssetBundleManifest loaded: '{0}'", path);
        return true;
    }

    /// <summary>The list is a help, not a need.</summary>
    IEnumerable LoadBundleInfo(string root, List<WWWLoaderImp> loaders)
    {
        // The first source that applies is the only one tried; when it yields no text,
        // m_bundleInfoList stays as it was.
        string text, path = InCopy(BundleInfoName);
        if (File.Exists(path))
        {
            text = File.ReadAllText(path);
        }
        else if (StreamingAssetsPackage.containsAssetBundle)
        {
            text = ReadPackageText(path = $"{AssetBundles}/{BundleInfoName}");
        }
        else
        {
            WWWLoaderImp loader = Fetch(path = $"{root}/{BundleInfoName}", loaders);
            yield return loader;
            text = TextOf(loader);
        }
        if (text.Length == 0) yield break;
        m_bundleInfoList = new BundleInfoList();
        m_bundleInfoList.Load(text);
        _contents.Set(BundleInfoName, ContentStates.Ready);
        ULogFile.Shared.instance.Log("DefaultResources: BundleInfo.json loaded: '{0}', count: {1}", path, m_bundleInfoList.count);
    }

    /// <summary>Fetches the bundles side by side and opens them in their order, up to the first that fails.</summary>
    IEnumerable LoadGroup(string root, List<BundleInfo> group, List<WWWLoaderImp> loaders)
    {
        var pending = new List<(BundleInfo bundle, WWWLoaderImp loader)>();
        foreach (BundleInfo bundle in group)
        {
            // Assets can share bundles, so one that is open already, or is listed twice in this
            // group, gets no second loader.
            if (IsLoaded(bundle) || pending.Exists(other => other.bundle.guid == bundle.guid)) continue;
            pending.Add((bundle, NewWWW(loaders, AddressOf(bundle, root), m_bundleInfoList?.Get(bundle.id) ?? default)));
        }
        foreach ((BundleInfo bundle, WWWLoaderImp loader) in pending)
        {
            // A damaged copy shows only when it is opened, and is fetched then.
            while (loader.assetBundle == null && !loader.isDone)
            {
                m_loadingNowTime = TimeNow();
                yield return s_endOfFrame;
            }
            // If the second of three fails, the third is not entered either, even if its loader is
            // done; the caller notices by IsLoaded.
            if (loader.assetBundle == null) yield break;
            // The holder starts with no references; CountReferences raises them later, and
            // CloseAssetBundles reads them to decide how to unload.
            m_loadedBundles!.TryAdd(bundle.guid, new IDefaultResources.AssetBundleHolder { _pathOrUrl = loader.url, _ab = loader.assetBundle });
            _contents.Set(BundleContentName(bundle.guid), ContentStates.Ready);
        }
    }

    /// <summary>Updates bring new bundles into the copy of the data.</summary>
    static string AddressOf(BundleInfo bundle, string root) => File.Exists(InCopy(bundle.fileName)) ? "file://" + InCopy(bundle.fileName) : $"{root}/{bundle.fileName}";

    static string InCopy(string name) => $"{ProjectPath.persistentDataPath_StreamingAssets}/{AssetBundles}/{name}";

    WWWLoaderImp Fetch(string url, List<WWWLoaderImp> loaders)
    {
        ULogFile.Shared.instance.Log("WWW Load: '{0}'", url);
        m_loadingNowTime = TimeNow();
        return NewWWW(loaders, url);
    }

    static string TextOf(WWWLoaderImp loader) => loader.error.Length == 0 ? loader.text : "";

    /// <summary>
    /// A missing file has a negative size, -1 or -2, and an empty one 0; neither is opened, as
    /// opening a missing file would log an error.
    /// </summary>
    static string ReadPackageText(string path) =>
        StreamingAssetsLoader.GetPackageFileSize(path) < 1 ? "" : StreamingAssetsLoader.ReadStringFromUTF8Stream(StreamingAssetsLoader.OpenPackageFileStream(path), true);

    /// <summary>
    /// CloseAssetBundles withdraws the content under this same name, so both sides have to build it
    /// here.
    /// </summary>
    static string BundleContentName(ulong guid) => $"DefaultAssetBundle.{guid}";
}
