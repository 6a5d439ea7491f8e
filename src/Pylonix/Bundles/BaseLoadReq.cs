using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>Work that is done in steps, each of them in a frame that has time for it. Pooled.</summary>
public abstract class BaseLoadReq : IRefable
{
    public enum LoadType { Unknown, LoadAssetBundle, LoadAsset, PostLoadAsset, Instantiate, SpawnPrefab }

    /// <summary>
    /// Answers whether a step may begin: priority, milliseconds of waiting, living and longest wait, what is loaded, the step, and a place for notes.
    /// </summary>
    public static Func<ThreadPriority, (int, int, int), string, int, Dataset.Value?, bool?>? _ItsTimeToAsyncLoadHook;
    /// <summary>Gets the notes of a step that is done.</summary>
    public static Action<Dataset.Value?>? _OnLoadRequestFinished;

    static ID64Generator s_idGen = new();

    ID64 _id;
    long _startTime, _waitStartTime;
    Dataset.Value? _customData;

    public EnginePriority priority { get; internal set; }
    /// <summary>Where the load was asked for; kept while loads are traced.</summary>
    public string? callStack { get; private set; }

    public ID64 GetRefID() => _id;

    protected void Begin(EnginePriority wanted)
    {
        (_id, _startTime, _waitStartTime, priority) = (s_idGen.GenerateUUID(), Utils.GetSystemTicksMS64(), -1, wanted);
        callStack = UDebug.enabled && AssetObject.debugTracing ? AssetObject.AppendExtraStackInfo(UDebug.GetCallStack(3)) : null;
    }

    protected void End()
    {
        (_id, callStack) = (default, null);
        SimplePool<Dataset.Value>.sharedInstance.Free(ref _customData);
    }

    /// <summary>Whether this frame has time for the step. A request that has waited too long gets it in any case.</summary>
    internal bool ItsTimeToAsyncLoad(string key, LoadType type)
    {
        long now = Utils.GetSystemTicksMS64();
        if (_waitStartTime < 0) _waitStartTime = now;
        int waited = (int)(now - _waitStartTime), lived = (int)(now - _startTime), longest = AssetBundleManager.GetMaxAsyncLoadingBlockTime(priority);
        if (_ItsTimeToAsyncLoadHook is { } hook)
        {
            _customData ??= Dataset.Value.FromPool();
            try
            {
                if (hook(priority.threadPriority, (waited, lived, longest), key, (int)type, _customData) is { } answer) return answer;
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
        }
        return waited > longest || lived >= 2 * longest || FrameTimeStat.GetBudgetRemainMS() > 0 || !Application.isPlaying;
    }

    internal void OnLoadRequestStepFinished()
    {
        if (_customData == null || _OnLoadRequestFinished == null) return;
        Utils.PCall(_OnLoadRequestFinished, _customData);
        SimplePool<Dataset.Value>.sharedInstance.Free(ref _customData);
    }

    protected void WarnIfLate(string what, int limit, string path) => WarnIfLate(what, _startTime, limit, path);

    /// <summary>Logs a warning when the work took too long, while the console log is on.</summary>
    internal static void WarnIfLate(string what, long since, int limit, string path)
    {
        if (!UDebug.enabled || Utils.GetSystemTicksMS64() - since is var elapsed && elapsed <= limit) return;
        using var scope = new ULogFile.EnableStackTraceScope(0);
        ULogFile.Shared.instance.LogWarning("{0}: latency ({1}/{2})/MS\n{3}", what, elapsed, limit, path);
    }
}
