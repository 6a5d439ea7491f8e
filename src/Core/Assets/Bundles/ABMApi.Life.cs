/*
 * Carries the bundle manager from start to end: it loads and reloads the manifest, runs registered
 * hooks around the manager, drives the frame update and the sweeps, and measures loading time.
 * Work goes to the Func_ slots of the class; where one is empty, a local FPSCounter or a fixed
 * answer steps in. Create starts the manager, then the hooks, then ScriptDataLoader, and Destroy
 * goes the opposite way. ReloadManifest relies on the source that LoadManifest has stored.
 * Callbacks and smoother hooks reach the library by reflection, through type and member names.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

// The life of the manager and of what lives with it, its sweeps, and the time that loading takes.
partial class ABMApi
{
    const string Library = "Morvek_Pylonix";
    /// <summary>
    /// Counted in frames: an unload begun in frame 1000 is shared up to frame 1300, and from 1301 a
    /// new one may begin.
    /// </summary>
    const int UnloadWindow = 301;

    public readonly record struct DependencyHook(string name, Action? ctor, Action? dtor);

    /// <summary>
    /// Kept in order of registration, which Create follows forwards and Destroy backwards.
    /// </summary>
    static readonly List<DependencyHook> _DependencyHooks = [];
    static FPSCounter? __fpsCounter;
    static Type? __AssetBundleCache_t;
    static AsyncOperation? _uuaAsyncOP;
    static int _uuaAsyncOPStartFrame;
    static (string fullPath, bool withoutDefaults) _manifestSource = ("", false);

    static FPSCounter Counter => __fpsCounter ??= new FPSCounter();
    /// <summary>
    /// A failed search leaves null, which ??= doesn't treat as a result, so the next access
    /// searches again.
    /// </summary>
    static Type? BundleCache => __AssetBundleCache_t ??= Utils.FindType("Morvek.Pylonix.AssetBundleCache", Library);

    public static long loadingTimeMSPerFrame => Func_GetLoadingTimeMSPerFrame?.Invoke() ?? Counter.loadingTimeMSPerFrame;
    public static float fps => Func_GetFPS?.Invoke() ?? Counter.fps;
    public static float avgFps => Func_GetAvgFPS?.Invoke() ?? Counter.avgFps;

    /// <summary>Time from here to <see cref="EndLoading"/> counts as loading, not as a slow frame.</summary>
    public static bool BeginLoading() => Guarded(static () => Func_BeginLoading?.Invoke() ?? Counter.BeginLoading());
    public static bool EndLoading() => Guarded(static () => Func_EndLoading?.Invoke() ?? Counter.EndLoading());

    public static bool LoadManifest(string fullPath, bool removeDefaultBundleDependencies)
    {
        // The comparison with true covers an empty slot as well as a refusal; in both cases the
        // stored source stays as it was.
        if (Func_LoadManifest?.Invoke(fullPath, removeDefaultBundleDependencies) != true) return false;
        _manifestSource = (fullPath, removeDefaultBundleDependencies);
        if (ScriptDataLoader.valid) ScriptDataLoader.sharedInstance!.LoadManifest();
        return true;
    }

    /// <summary>Looks for the manifests as at the start: an update may have brought one where there was only the installed one.</summary>
    public static bool ReloadManifest()
    {
        // Calls the slot and not LoadManifest, which would also make ScriptDataLoader load instead
        // of reload. Null stands for "nothing to reload here", false for a failed reload.
        bool? main = GetAssetBundleManifest() == null ? null : Func_LoadManifest?.Invoke(_manifestSource.fullPath, _manifestSource.withoutDefaults);
        if (!ScriptDataLoader.valid) return main ?? false;
        // A null main leaves the answer to the script loader alone; a false one makes the whole
        // result false even when the scripts were reloaded.
        return ScriptDataLoader.sharedInstance!.ReloadManifest() & (main ?? true);
    }

    /// <summary>The manifest's own text of a path, so that many can share it.</summary>
    public static bool InternAssetManifestPathString(ReadOnlySpan<char> assetPath, out string? internedAssetPath)
    {
        internedAssetPath = assetPath.IsEmpty ? null : Func_InternAssetManifestPathString?.Invoke(assetPath);
        return !string.IsNullOrEmpty(internedAssetPath);
    }

    /// <summary>Registers what begins and ends with the manager.</summary>
    public static bool AddDependency(string? name, Action? ctor, Action? dtor)
    {
        if (string.IsNullOrEmpty(name)) return false;
        // With neither action the call only asks whether the name is free: nothing is added, and a
        // taken name gives false without an error in the log.
        bool isEmpty = ctor == null && dtor == null;
        if (_DependencyHooks.Exists(hook => hook.name == name))
        {
            if (!isEmpty) ULogFile.Shared.instance.LogError("[ABM]: Dependency item '{0}' is duplicated.", name);
            return false;
        }
        if (!isEmpty) _DependencyHooks.Add(new DependencyHook(name, ctor, dtor));
        return true;
    }

    /// <summary>
    /// Forgets the hooks without running their dtors, so a later Destroy has none to call.
    /// </summary>
    public static int ClearDependencies()
    {
        int count = _DependencyHooks.Count;
        _DependencyHooks.Clear();
        return count;
    }

    public static void Create()
    {
        Func_Create?.Invoke();
        // The count is read anew at each step, so a hook that a ctor adds runs in the same pass; a
        // foreach would throw on that change.
        for (int i = 0; i < _DependencyHooks.Count; i++) Run(_DependencyHooks[i].ctor, "[ABM]: Execute dependency item's ctor: '{0}'.", _DependencyHooks[i].name);
        ScriptDataLoader.Create();
    }

    public static void Destroy()
    {
        ScriptDataLoader.Destroy();
        // Backwards, so that a hook ends before those registered earlier, on which it may rest.
        for (int i = _DependencyHooks.Count - 1; i >= 0; i--) Run(_DependencyHooks[i].dtor, "[ABM]: Execute dependency item's dtor: '{0}'.", _DependencyHooks[i].name);
        Func_Destroy?.Invoke();
    }

    public static bool Close()
    {
        if (ScriptDataLoader.valid) ScriptDataLoader.sharedInstance!.Close();
        return Func_Close?.Invoke() ?? false;
    }

    /// <summary>Once a frame.</summary>
    public static void Update()
    {
        if (ScriptDataLoader.valid) ScriptDataLoader.sharedInstance!.Sweep(false);
        if (Func_Update != null) Func_Update();
        else Counter.Update();
    }

    public static int Sweep(bool force)
    {
        if (ScriptDataLoader.valid) Utils.PCall(static force => ScriptDataLoader.sharedInstance!.Sweep(force), force);
        // Caught apart from the manager's sweep below, so that a failing plugin sweep can't keep
        // that one from running.
        try
        {
            Func_SweepPlugins?.Invoke(force);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        try
        {
            return Func_Sweep?.Invoke(force) ?? 0;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return 0;
        }
    }

    /// <summary>Gets a job, the path of a bundle and whether somebody waits; answers the path to read. It runs on the library's workers.</summary>
    public static Func<WorkerTask, string, bool, string>? SetBundlePreloadTaskCallback(Func<WorkerTask, string, bool, string>? callback) => Install(nameof(SetBundlePreloadTaskCallback), callback);
    public static Action<WorkerTask>? SetMainThreadResumeFromTaskCallback(Action<WorkerTask>? callback) => Install(nameof(SetMainThreadResumeFromTaskCallback), callback);
    public static Func<WorkerTask, int, bool>? SetMainThreadWaitTimeoutCallback(Func<WorkerTask, int, bool>? callback) => Install(nameof(SetMainThreadWaitTimeoutCallback), callback);

    /// <summary>Functions that spread loading over frames. Gives how many were taken.</summary>
    public static int SetupFrameAsyncLoadSmootherHooks(
        Func<ThreadPriority, int, bool?>? funcItsTimeToABMStepFoward, Func<ThreadPriority, (int, int, int), string, int, Dataset.Value?, bool?>? funcItsTimeToAsyncLoad,
        Action<Dataset.Value?>? funcOnLoadRequestFinished)
    {
        int taken = 0;
        if (funcItsTimeToABMStepFoward != null && Utils.RflxSetValue("Morvek.Pylonix.AssetBundleManager", "_ItsTimeToABMStepFowardHook", funcItsTimeToABMStepFoward, Library)) taken++;
        // These two hooks are taken only as a pair, so without either of them, or without the
        // request type, the result is 0 or 1.
        if (funcItsTimeToAsyncLoad == null || funcOnLoadRequestFinished == null || Utils.FindType("Morvek.Pylonix.BaseLoadReq", Library) is not { } request) return taken;
        if (Utils.RflxSetValue(request, "_ItsTimeToAsyncLoadHook", funcItsTimeToAsyncLoad)) taken++;
        if (Utils.RflxSetValue(request, "_OnLoadRequestFinished", funcOnLoadRequestFinished)) taken++;
        return taken;
    }

    /// <summary>A heavy operation: asked for again, the one that runs is enough for a while.</summary>
    public static AsyncOperation UnloadUnusedAssets()
    {
        if (_uuaAsyncOP is { isDone: false } && Time.frameCount - _uuaAsyncOPStartFrame < UnloadWindow) return _uuaAsyncOP;
        _uuaAsyncOPStartFrame = Time.frameCount;
        _uuaAsyncOP = Resources.UnloadUnusedAssets();
        if (UDebug.enabled)
        {
            // A local copy, because a later unload may overwrite the field before this one's
            // completed event comes.
            int start = _uuaAsyncOPStartFrame;
            ULogFile.Shared.instance.Log("Resources.UnloadUnusedAssets begin... ({0})", start);
            _uuaAsyncOP.completed += _ => ULogFile.Shared.instance.Log("Resources.UnloadUnusedAssets done. ({0}/{1})", Time.frameCount - start, Time.frameCount);
        }
        return _uuaAsyncOP;
    }

    public static AsyncOperation? GetUnloadUnusedAssetsOP()
    {
        // Asking also tidies up: an operation that is done, or 301 frames old, is dropped and null
        // is given.
        if (_uuaAsyncOP is not { isDone: false } || Time.frameCount - _uuaAsyncOPStartFrame >= UnloadWindow) (_uuaAsyncOP, _uuaAsyncOPStartFrame) = (null, 0);
        return _uuaAsyncOP;
    }

    /// <summary>
    /// The operation is the name of the library's static method. Null comes back without the
    /// library's type, and also when the call gives nothing of type T.
    /// </summary>
    static T? Install<T>(string operation, T? callback) where T : Delegate => BundleCache == null ? null : Utils.RflxStaticCall(BundleCache, operation, [callback]) as T;

    static void Run(Action? action, string message, string name)
    {
        if (action == null) return;
        ULogFile.Shared.instance.Log(message, name);
        Utils.PCall(action);
    }

    static bool Guarded(Func<bool> call)
    {
        try
        {
            return call();
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
    }
}
