using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace PlumeGame;

/// <summary>
/// Opens the places of the game. The record that holds a place's bundle is the loader's while the place is open, and goes with it. Main thread.
/// </summary>
public static partial class SceneLoader
{
    const float DefaultAsyncLoadingTimeout = 60, PollingSeconds = DefaultAsyncLoadingTimeout + 5;
    const string EmptyScene = "Off";

    static readonly string _assetOwner = nameof(SceneLoader);
    static readonly Func<object> s_getAssetOwner = static () => _assetOwner;
    static readonly Func<AsyncOperation, string, ID64, bool> s_isOpen = IsOpen;
    static readonly Func<ID64, string, bool> s_giveUp = GiveUp;
    static bool _inited, s_memoryTracingEnabled = true;
    static HandleRef<AssetObject> s_currentSceneAssets;
    /// <summary>The scene of the record is there. Until then the end of another scene with the same path is no reason to let go of it.</summary>
    static bool s_isCurrentOpen;

    public static void ExportAPIs(Dataset? exports)
    {
        if (exports == null) return;
        exports.Set("API_get_assetOwner", s_getAssetOwner);
        exports.Set<Func<string, string>>("API_GetLevelFullPath", GetLevelFullPath);
        exports.Set<Func<string, bool>>("API_LevelExists", LevelExists);
        exports.Set<Action>("API_CloseScene", CloseScene);
        exports.Set<Action<string, HandleRef<AssetObject>>>("API_LoadScene", LoadScene);
        exports.Set<Func<string, HandleRef<AssetObject>, AsyncOperation?>>("API_LoadSceneAsync", LoadSceneAsync);
    }

    public static object assetOwner => _assetOwner;

    /// <summary>The path of the place whose record is held.</summary>
    public static string current => s_currentSceneAssets.refvalue?.loadPath ?? "";

    /// <summary>Whether the memory of places is written down.</summary>
    public static bool memoryTracingEnabled
    {
        get => s_memoryTracingEnabled;
        set
        {
            if (s_memoryTracingEnabled == value) return;
            s_memoryTracingEnabled = value;
            ULogFile.Shared.instance.Log("SceneLoader.memoryTracingEnabled: {0}", value);
        }
    }

    /// <summary>Once, at the start: from then on it hears of every scene.</summary>
    public static void Setup()
    {
        if (_inited) return;
        _inited = true;
        SceneManager.sceneLoaded += OnSceneLoaded;
        SceneManager.sceneUnloaded += OnSceneUnloaded;
        SceneManager.activeSceneChanged += OnActiveSceneChanged;
    }

    /// <param name="assets">The record that holds the place's bundle. It is the loader's from now on, and goes with the place.</param>
    public static void LoadScene(string name, HandleRef<AssetObject> assets)
    {
        TakeOver(assets, nameof(LoadScene));
        ULogFile.Shared.instance.Log("SceneManager.LoadScene: {0}", name);
        SceneManager.LoadScene(name);
        DeferredActionQueue.PostAction(AttachSceneObjectToAsset, name, 1, DeferredActionQueue.UpdateType.LateUpdate);
    }

    /// <summary>Null when the engine does not know the scene.</summary>
    public static AsyncOperation? LoadSceneAsync(string name, HandleRef<AssetObject> assets)
    {
        TakeOver(assets, nameof(LoadSceneAsync));
        ULogFile.Shared.instance.Log("SceneManager.LoadSceneAsync: {0}", name);
        if (SceneManager.LoadSceneAsync(name) is not { } loading)
        {
            ULogFile.Shared.instance.LogError("SceneManager.LoadSceneAsync( '{0}' ) failed!", name);
            return null;
        }
        AsyncOperationRecorder.Add(loading, EnginePriority.current);
        ID64 timeout = DeferredActionQueue.GenAsyncID();
        ID64 polling = DeferredActionQueue.PostTask(
            s_isOpen, loading, name, timeout,
            PollingSeconds, 0, DeferredActionQueue.UpdateType.PreUpdate, DeferredActionQueue.TimeType.ScaledTime);
        DeferredActionQueue.SetNextActionId(timeout);
        DeferredActionQueue.PostTask(
            s_giveUp, polling, name,
            0, DefaultAsyncLoadingTimeout, DeferredActionQueue.UpdateType.LateUpdate, DeferredActionQueue.TimeType.ScaledTime);
        return loading;
    }

    /// <summary>Leaves the place; nothing is open then.</summary>
    public static void CloseScene()
    {
        if (SceneManager.GetActiveScene().name != EmptyScene)
        {
            ULogFile.Shared.instance.Log("SceneManager.LoadScene: Off");
            SceneManager.LoadScene(EmptyScene);
        }
        LetGo(nameof(CloseScene));
    }

    static void TakeOver(HandleRef<AssetObject> assets, string caller)
    {
        LetGo(caller);
        s_currentSceneAssets = assets;
        s_currentSceneAssets.refvalue?.SetOwner(AssetObject.Owner.Scope_Custom, _assetOwner);
    }

    static void LetGo(string caller)
    {
        if (s_currentSceneAssets.refvalue is { } record)
        {
            UDebug.Ensure(IsOurs(record), "The record of the open place belongs to somebody else.", caller);
            record.SetOwner(AssetObject.Owner.Scope_Reset, null);
        }
        DeleteCurrent();
    }

    static void DeleteCurrent()
    {
        AssetObject.Delete(ref s_currentSceneAssets);
        s_isCurrentOpen = false;
    }

    static bool IsOurs(AssetObject record) => record.IsOwnedBy(AssetObject.Owner.Scope_Custom, _assetOwner);

    static bool IsOpen(AsyncOperation loading, string name, ID64 timeout)
    {
        if (!loading.isDone) return false;
        ULogFile.Shared.instance.Log("SceneManager.LoadSceneAsync( '{0}' ) done.", name);
        DeferredActionQueue.Cancel(timeout);
        AttachSceneObjectToAsset(name);
        return true;
    }

    static bool GiveUp(ID64 polling, string name)
    {
        if (DeferredActionQueue.IsAlive(polling) != true) return true;
        ULogFile.Shared.instance.LogError("SceneManager.LoadSceneAsync( '{0}' ) timeout!", name);
        DeferredActionQueue.Cancel(polling);
        return true;
    }
}
