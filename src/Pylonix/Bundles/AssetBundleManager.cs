using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>
/// Loads assets out of bundles, and opens and closes these as they are needed. A bundle stays open while records of its assets or running loads hold
/// it, and some time longer. Main thread.
/// </summary>
public sealed partial class AssetBundleManager : Singleton<AssetBundleManager>
{
    /// <summary>One list for each of the engine's thread priorities, which are numbers up to 4.</summary>
    const int SlotCount = 5;

    /// <summary>Bundles that are loaded or failed, by their numbers.</summary>
    readonly DataCache<ulong, AssetBundleItem> m_bundleCache;
    /// <summary>Stale once the cache was closed: records know then that their references are gone.</summary>
    HandleRef<Dataset.Value> m_bundleCacheRef;
    /// <summary>Rises with each bundle that comes or goes.</summary>
    int m_bundleCacheVersion;
    bool m_bundleCacheLocked;
    readonly LinkedList<AssetBundleItem>[] m_bundleQueue = NewSlots<AssetBundleItem>();
    readonly AssetBundleCache m_abCache = new();
    readonly FPSCounter m_fpsCounter = new();
    string m_rootPath = "";
    long m_lastTickTime = Utils.GetSystemTicksMS64();

    public AssetBundleManager()
    {
        m_bundleCache = new DataCache<ulong, AssetBundleItem>(
            sweeper: new GcFramebasedSweepingStrategy(0), gen: new BundleGenerations(), valueReleaser: CloseBundle, collectableAltFunc: Collectable,
            allocator: DataCache<ulong, AssetBundleItem>.Allocator.Pooled);
        m_bundleCacheRef = Veakref.Alloc(m_bundleCache);
    }

    /// <summary>All bundles are being closed.</summary>
    internal static bool isClosing { get; private set; }

    public AssetBundleManifest? manifest { get; private set; }
    public string rootPath => m_rootPath;
    /// <summary>There is a manifest, made for some platform.</summary>
    public bool loaded { get; private set; }
    public long loadingTimeMSPerFrame => m_fpsCounter.loadingTimeMSPerFrame;
    public float fps => m_fpsCounter.fps;
    public float avgFps => m_fpsCounter.avgFps;

    public bool BeginLoading() => m_fpsCounter.BeginLoading();
    public bool EndLoading() => m_fpsCounter.EndLoading();
    public bool Exists(ReadOnlySpan<char> assetPath) => manifest?.Exists(assetPath) ?? false;

    protected override void OnInitialize() => m_abCache.Initialize();
    protected override void OnUninitialize() => Close();

    /// <summary>Reads the list of bundles: the given file, or the first of the usual ones that is there and right.</summary>
    public bool LoadManifest(string? fullPath, bool removeDefaultBundleDependencies)
    {
        bool withDebugInfo = EngineUtils.isDebugBuild;
        string[] usual = withDebugInfo ? ["AssetBundleManifest_Debug.json", "AssetBundleManifest.json"] : ["AssetBundleManifest.json", "AssetBundleManifest_Debug.json"];
        var fresh = new AssetBundleManifest();
        if (string.IsNullOrEmpty(fullPath) || !fresh.Load(fullPath, removeDefaultBundleDependencies, withDebugInfo))
        {
            // Updated ones that are of no use give way to the installed ones.
            if (!LoadAny(isInstalled: false) && !LoadAny(isInstalled: true)) return false;
        }
        manifest = fresh;
        UpdateRootPath();
        m_abCache.Warmup(fresh);
        return true;

        bool LoadAny(bool isInstalled) => Array.Exists(usual, name => LoadShipped(fresh, "AssetBundles/" + name, isInstalled, removeDefaultBundleDependencies, withDebugInfo));
    }

    /// <summary>Cancels all loads without a word and closes all bundles; what somebody still shows stays. The manifest stays too.</summary>
    public bool Close()
    {
        ULogFile.Shared.instance.Log("ABM: Close begin.");
        UDebug.Ensure(!m_bundleCacheLocked, "ABM: closed while bundles are swept");
        isClosing = true;
        try
        {
            CancelAll();
            foreach (LinkedList<AssetBundleItem> slot in m_bundleQueue)
            {
                foreach (AssetBundleItem item in slot) item.Retire();
                slot.Clear();
            }
            m_bundleCache.Clear();
            m_bundleCacheRef = Veakref.Realloc(ref m_bundleCacheRef);
            m_bundleCacheVersion++;
            m_abCache.Uninitialize();
            ULogFile.Shared.instance.Log("ABM: Close done.");
            return true;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
        finally
        {
            isClosing = false;
        }
    }

    /// <summary>Once a frame: goes on with all loads, and closes what nobody needs.</summary>
    public void Update()
    {
        m_lastTickTime = Utils.GetSystemTicksMS64();
        m_fpsCounter.Update();
        AssetBundleCache.BundleFileCache.FreeDiskSpace();
        HandleBundleLoadingQueue(Scale(MaxBundleLoadingNum));
        HandleAssetLoadingQueue(Scale(MaxAssetLoadingNum));
        HandleDeferReleaseQueue(1);
        SweepCache();
    }

    /// <summary>Whether this frame has time for one more step of a load.</summary>
    public bool ItsTimeToABMStepFoward(ThreadPriority? priority = null)
    {
        const int MaxStepMS = 5;
        ThreadPriority background = EngineUtils.BackgroundLoadingPriority.current;
        int elapsed = (int)(Utils.GetSystemTicksMS64() - m_lastTickTime);
        if (_ItsTimeToABMStepFowardHook is { } hook && AskFrame(hook, priority ?? background, elapsed) is { } answer) return answer;
        return elapsed <= MaxStepMS || background != ThreadPriority.Low && priority is null or ThreadPriority.High;
    }

    /// <summary>The data package may hold the manifest, or the copy of the game's data, or the installed package.</summary>
    static bool LoadShipped(AssetBundleManifest manifest, string path, bool isInstalled, bool removeDefaultBundleDependencies, bool withDebugInfo)
    {
        string file = $"{ProjectPath.GetAssetRoot()}/{path}";
        ULogFile.Shared.instance.Log("ABM: LoadManifest: {0}", file);
        bool isLoaded;
        if (!isInstalled && File.Exists(file)) isLoaded = manifest.Load(file, removeDefaultBundleDependencies, withDebugInfo);
        else
        {
            string text = StreamingAssetsLoader.LoadText(path, ref isInstalled, fileIsMandatory: false);
            isLoaded = text.Length > 0 && manifest.Load(text, file, removeDefaultBundleDependencies, withDebugInfo);
        }
        if (!isLoaded || manifest.allBundles.Length > 0) return isLoaded;
        ULogFile.Shared.instance.LogError("ABM: '{0}' is not used: it names no bundle", file);
        return false;
    }

    void UpdateRootPath()
    {
        m_rootPath = StreamingAssetsLoader.IsPackageLoaded() ? "AssetBundles" : GetBundleRootPath();
        loaded = manifest!.target.Length > 0;
        ULogFile.Shared.instance.Log("ABM: root path: {0}, target: {1}", m_rootPath, manifest.target);
    }

    /// <summary>The more urgent the loading, the more at once.</summary>
    static int Scale(int count)
    {
        int scaled = EngineUtils.BackgroundLoadingPriority.current switch
        {
            ThreadPriority.Low => count >> 2,
            ThreadPriority.BelowNormal => count >> 1,
            ThreadPriority.High => count << 2,
            _ => count,
        };
        return scaled < 1 ? count : scaled;
    }

    static bool? AskFrame(Func<ThreadPriority, int, bool?> hook, ThreadPriority priority, int elapsed)
    {
        try
        {
            return hook(priority, elapsed);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return null;
        }
    }

    static LinkedList<T>[] NewSlots<T>()
    {
        var slots = new LinkedList<T>[SlotCount];
        for (int i = 0; i < SlotCount; i++) slots[i] = new LinkedList<T>();
        return slots;
    }
}
