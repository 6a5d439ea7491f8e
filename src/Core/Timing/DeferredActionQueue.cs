using System;
using Engine;
using Morvek.Base;
using Morvek.Generators;

namespace Morvek.Core;

/// <summary>
/// Runs callbacks later, in one of three phases of the frame: after frames or seconds, when a frame has time to spare, or every
/// frame until done. Main thread only. A phase without actions costs nothing, ticking allocates nothing.
/// </summary>
public static partial class DeferredActionQueue
{
    public const float DefaultSmoothTime = 0.2f;
    public const int UpdateTypeCount = (int)UpdateType.Count;

    static readonly Fx.List<ExcAction>[] s_excActions = [new(16), new(16), new(16)];
    /// <summary>Actions that are posted to a phase while it runs.</summary>
    static readonly Fx.List<ExcAction>[] s_excDeferredActions = [new(8), new(8), new(8)];
    static readonly Action[] s_ticker = [Tick_Update, Tick_PreUpdate, Tick_LateUpdate];
    static readonly bool[] s_queueLock = new bool[UpdateTypeCount];
    static readonly byte s_asyncSubsystemID = AsyncID.AllocSubsystemID();

    static ID64 s_curId, s_reuseId;
    static UpdateType s_curCallType = UpdateType.Invalid;
    static bool s_isStackWanted;
    static string? s_curExcActionCallStack;
    static int s_curActionQueueIndex = -1;
    static int s_curExcActionNameId;
    static Fx.List<ExcAction>? s_curQueue;

    /// <summary>Decides for an action that can wait whether it runs in this frame; without an answer the frame's budget decides.</summary>
    public static Func_ByRef<ExcAction, bool?>? onActionBegin;
    public static Action_ByRef<ExcAction>? onActionEnd;

    public enum UpdateType
    {
        /// <summary>The phase of the engine callback that is running: late update, or else update.</summary>
        Current = -2,
        Invalid = -1,
        Update = 0,
        PreUpdate = 1,
        LateUpdate = 2,
        Default = LateUpdate,
        Count = 3,
    }

    public enum TimeType { RealTime, ScaledTime }

    static UpdateType Resolve(UpdateType type) => type != UpdateType.Current ? type
        : GlobalStatus.curBehaviourCallType == BehaviourCallType.LateUpdate ? UpdateType.LateUpdate : UpdateType.Update;

    static Fx.List<ExcAction> Incoming(UpdateType type) => (s_queueLock[(int)type] ? s_excDeferredActions : s_excActions)[(int)type];

    /// <summary>An empty record at the end of its list, which counts only after <see cref="Enqueue"/>.</summary>
    static ref ExcAction PreAlloc(ref UpdateType type)
    {
        type = Resolve(type);
        ref ExcAction record = ref Incoming(type).PreAdd();
        record = default;
        record.id = GenAsyncID();
        return ref record;
    }

    static ID64 Enqueue(UpdateType type, ref ExcAction record)
    {
        if (s_curExcActionNameId > 0) (record.nameId, s_curExcActionNameId) = (s_curExcActionNameId, 0);
        bool isIdle = s_excActions[(int)type].Count == 0 && s_excDeferredActions[(int)type].Count == 0;
        if (isIdle && !Register(type))
        {
            ULogFile.Shared.instance.LogError("Register Global{0} failed!", type);
            record = default;
            return default;
        }
        RecordCallStack(ref record);
        Incoming(type).Advance();
        return record.id;
    }

    static bool Register(UpdateType type) => type switch
    {
        UpdateType.Update => EngineUtils.RegisterGlobalUpdate(s_ticker[(int)type], 0),
        UpdateType.PreUpdate => EngineUtils.RegisterGlobalPreUpdate(s_ticker[(int)type], 0),
        _ => EngineUtils.RegisterGlobalLateUpdate(s_ticker[(int)type], 0),
    };

    static bool Unregister(UpdateType type) => type switch
    {
        UpdateType.Update => EngineUtils.UnregisterGlobalUpdate(s_ticker[(int)type], 0),
        UpdateType.PreUpdate => EngineUtils.UnregisterGlobalPreUpdate(s_ticker[(int)type], 0),
        _ => EngineUtils.UnregisterGlobalLateUpdate(s_ticker[(int)type], 0),
    };

    /// <summary>Runs once, in the phase's first tick after so many frames.</summary>
    public static ID64 PostAction(Action action, int waitFrame = 0, UpdateType type = UpdateType.Default)
    {
        ref ExcAction record = ref PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, action);
        return OnceAtFrame(ref record, type, waitFrame);
    }

    [Overloads(4)]
    public static ID64 PostAction<T1>(Action<T1> action, T1 arg1, int waitFrame = 0, UpdateType type = UpdateType.Default)
    {
        ref ExcAction record = ref PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, action, arg1);
        return OnceAtFrame(ref record, type, waitFrame);
    }

    /// <summary>Runs once, after so many seconds.</summary>
    public static ID64 DelayAction(Action action, float waitTime, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, action);
        return OnceAtTime(ref record, type, timeType, waitTime, 0);
    }

    [Overloads(4)]
    public static ID64 DelayAction<T1>(Action<T1> action, T1 arg1, float waitTime, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, action, arg1);
        return OnceAtTime(ref record, type, timeType, waitTime, 0);
    }

    /// <summary>Runs once, in a frame that has time to spare, at the latest when the longest delay has passed.</summary>
    public static ID64 PostSmoothAction(
        Action action, float waitTime = 0, float maxDelayTime = DefaultSmoothTime, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, action);
        return OnceAtTime(ref record, type, timeType, waitTime, maxDelayTime);
    }

    [Overloads(4)]
    public static ID64 PostSmoothAction<T1>(
        Action<T1> action, T1 arg1, float waitTime = 0, float maxDelayTime = DefaultSmoothTime, UpdateType type = UpdateType.Default,
        TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, action, arg1);
        return OnceAtTime(ref record, type, timeType, waitTime, maxDelayTime);
    }

    /// <summary>Runs every frame until it answers true, at most frames + 1 times; below 0 without limit.</summary>
    public static ID64 PostTick(Func<bool> task, int frames = -1, int delayFrames = 0, UpdateType type = UpdateType.Default)
    {
        ref ExcAction record = ref PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, task);
        return EveryFrame(ref record, type, frames, delayFrames);
    }

    [Overloads(4)]
    public static ID64 PostTick<T1>(Func<T1, bool> task, T1 arg1, int frames = -1, int delayFrames = 0, UpdateType type = UpdateType.Default)
    {
        ref ExcAction record = ref PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, task, arg1);
        return EveryFrame(ref record, type, frames, delayFrames);
    }

    /// <summary>Runs every frame until it answers true or the duration has passed; below 0 without limit.</summary>
    public static ID64 PostTask(
        Func<bool> task, float duration = -1, float delayTime = 0, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, task);
        return ForSeconds(ref record, type, timeType, duration, delayTime);
    }

    [Overloads(4)]
    public static ID64 PostTask<T1>(
        Func<T1, bool> task, T1 arg1, float duration = -1, float delayTime = 0, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, task, arg1);
        return ForSeconds(ref record, type, timeType, duration, delayTime);
    }

    static ID64 OnceAtFrame(ref ExcAction record, UpdateType type, int waitFrame)
    {
        record.waitUntilFrame = record.waitUntilMaxFrame = Time.frameCount + waitFrame;
        return Enqueue(type, ref record);
    }

    static ID64 OnceAtTime(ref ExcAction record, UpdateType type, TimeType timeType, float waitTime, float maxDelayTime)
    {
        record.timeType = timeType;
        record.waitUntilTime = Now(timeType) + waitTime;
        record.waitUntilMaxTime = record.waitUntilTime + maxDelayTime;
        return Enqueue(type, ref record);
    }

    static ID64 EveryFrame(ref ExcAction record, UpdateType type, int frames, int delayFrames)
    {
        record.continuous = true;
        record.waitUntilFrame = Time.frameCount + delayFrames;
        record.waitUntilMaxFrame = frames < 0 ? int.MaxValue : (int)Math.Min((long)record.waitUntilFrame + frames, int.MaxValue);
        return Enqueue(type, ref record);
    }

    static ID64 ForSeconds(ref ExcAction record, UpdateType type, TimeType timeType, float duration, float delayTime)
    {
        (record.continuous, record.timeType) = (true, timeType);
        record.waitUntilTime = Now(timeType) + delayTime;
        record.waitUntilMaxTime = duration < 0 ? float.MaxValue : record.waitUntilTime + duration;
        return Enqueue(type, ref record);
    }

    static float Now(TimeType timeType) => timeType == TimeType.RealTime ? Time.realtimeSinceStartup : Time.time;

    public static ID64 GenAsyncID()
    {
        if (s_reuseId.Value == 0) return AsyncID.GenID(s_asyncSubsystemID);
        (ID64 reserved, s_reuseId) = (s_reuseId, default);
        return reserved;
    }

    public static bool IsAsyncIDSubsystemMatch(ID64 id) => id.Value != 0 && AsyncID.GetSubsystemID(id) == s_asyncSubsystemID;

    public static bool Cancel(ID64 id) => Cancel(ref id);

    /// <summary>True when the action was still waiting. The caller's id is cleared, unless it is of another subsystem.</summary>
    public static bool Cancel(ref ID64 id)
    {
        if (IsForeign(id)) return false;
        ref ExcAction record = ref Find(id, out bool isFound);
        id = default;
        if (!isFound) return false;
        record.id = default;
        record.closure.Reset();
        return true;
    }

    public static bool Expire(ID64 id) => Expire(ref id);

    /// <summary>The action waits no longer for a frame with time to spare; a task runs once more at most.</summary>
    public static bool Expire(ref ID64 id)
    {
        if (IsForeign(id)) return false;
        ref ExcAction record = ref Find(id, out bool isFound);
        id = default;
        if (!isFound) return false;
        (record.waitUntilMaxFrame, record.waitUntilMaxTime) = (0, 0);
        return true;
    }

    public static bool? IsAlive(ID64 id) => IsAlive(ref id);

    /// <summary>Null for an id of another subsystem. The caller's id is cleared when its action is gone.</summary>
    public static bool? IsAlive(ref ID64 id)
    {
        if (IsForeign(id)) return null;
        Find(id, out bool isFound);
        if (!isFound) id = default;
        return isFound;
    }

    public static ID64 GetCurrentActionId() => s_curActionQueueIndex >= 0 ? s_curId : default;
    public static UpdateType GetCurrentActionCallType() => s_curCallType;
    public static string? GetCurrentActionDebugCallStack() => s_curExcActionCallStack;

    /// <summary>Ends the running action and hands its id to the next one that it posts, so that whoever holds the id can still cancel the chain.</summary>
    public static ID64 LinkToNextAction()
    {
        if (s_curQueue == null || s_curActionQueueIndex < 0 || s_curId.Value == 0 || s_reuseId.Value != 0) return default;
        ref ExcAction record = ref s_curQueue.InternalData[s_curActionQueueIndex];
        (s_reuseId, record.id) = (record.id, default);
        record.closure.Reset();
        return s_reuseId;
    }

    public static ID64 SetNextActionId(ID64 id)
    {
        if (s_reuseId.Value != 0) return default;
        return s_reuseId = id;
    }

    public static void SetNextActionNameId(int id) => s_curExcActionNameId = id;

    /// <summary>A failure of the next action posted is logged with the place that posted it. Debugging only: it costs.</summary>
    public static void MarkNextActionWithDebugCallStack() => s_isStackWanted = UDebug.enabled;

    static void RecordCallStack(ref ExcAction record)
    {
        if (s_isStackWanted && UDebug.enabled) record.callStack = AssetObject.AppendExtraStackInfo(UDebug.GetCallStack(4));
        s_isStackWanted = false;
    }

    static bool IsForeign(ID64 id) => id.Value != 0 && !IsAsyncIDSubsystemMatch(id);

    static ref ExcAction Find(ID64 id, out bool isFound)
    {
        isFound = id.Value != 0;
        if (isFound)
        {
            for (int list = 0; list < UpdateTypeCount * 2; list++)
            {
                Fx.List<ExcAction> records = list < UpdateTypeCount ? s_excActions[list] : s_excDeferredActions[list - UpdateTypeCount];
                for (int i = 0; i < records.Count; i++)
                {
                    if (records.InternalData[i].id.Value == id.Value) return ref records.InternalData[i];
                }
            }
        }
        isFound = false;
        return ref System.Runtime.CompilerServices.Unsafe.NullRef<ExcAction>();
    }

    /// <summary>The clocks as they stood when the tick began.</summary>
    readonly record struct Moment(int Frame, float RealTime, float ScaledTime);

    static void Tick_Update() => Tick(UpdateType.Update);
    static void Tick_PreUpdate() => Tick(UpdateType.PreUpdate);
    static void Tick_LateUpdate() => Tick(UpdateType.LateUpdate);

    static void Tick(UpdateType type)
    {
        Fx.List<ExcAction> queue = s_excActions[(int)type], incoming = s_excDeferredActions[(int)type];
        s_queueLock[(int)type] = true;
        try
        {
            (s_curQueue, s_curCallType) = (queue, type);
            bool hadAny = queue.Count > 0;
            ForEach(queue, new Moment(Time.frameCount, Time.realtimeSinceStartup, Time.time));
            // Now, and not when the next tick begins: what others post until then runs behind it.
            TakeOver(incoming, queue);
            if (hadAny && queue.Count == 0 && !Unregister(type))
                ULogFile.Shared.instance.LogError("Unregister Global{0} to update.", type);
        }
        finally
        {
            (s_queueLock[(int)type], s_curQueue, s_curCallType) = (false, null, UpdateType.Invalid);
        }
    }

    static void TakeOver(Fx.List<ExcAction> from, Fx.List<ExcAction> to)
    {
        if (from.Count == 0) return;
        for (int i = 0; i < from.Count; i++) to.Add(ref from.InternalData[i]);
        from.Clear();
    }

    /// <summary>Passes once over the records and closes the gaps of those that are done. The list does not grow meanwhile.</summary>
    static void ForEach(Fx.List<ExcAction> queue, in Moment now)
    {
        ExcAction[] records = queue.InternalData;
        int count = queue.Count, kept = 0;
        for (int i = 0; i < count; i++)
        {
            s_curActionQueueIndex = i;
            bool isDone = Step(ref records[i], now);
            s_curActionQueueIndex = -1;
            if (!isDone && kept++ == i) continue;
            if (!isDone) records[kept - 1] = records[i];
            // Clears the id, so that this copy is not found any more: the action is done or was moved ahead.
            records[i].id = default;
        }
        if (kept == count) return;
        // Clears the references that the callbacks hold.
        Array.Clear(records, kept, count - kept);
        queue.InternalCount = kept;
    }

    static bool Step(ref ExcAction record, in Moment now)
    {
        if (record.id.Value == 0) return true;
        float time = record.timeType == TimeType.RealTime ? now.RealTime : now.ScaledTime;
        if (now.Frame < record.waitUntilFrame || time < record.waitUntilTime) return false;
        if (record.continuous)
        {
            // An action that linked the next one to itself has no id any more.
            return RunTask(ref record) || record.id.Value == 0 || (now.Frame >= record.waitUntilMaxFrame && !(time < record.waitUntilMaxTime));
        }
        if (CanWait(record, now.Frame, time) && !ItsTimeToExcute(ref record)) return false;
        RunOnce(ref record);
        return true;
    }

    static bool CanWait(in ExcAction record, int frame, float time) =>
        (record.waitUntilMaxTime > 0 && record.waitUntilMaxTime > record.waitUntilTime && time < record.waitUntilMaxTime)
        || (record.waitUntilMaxFrame >= 1 && frame < record.waitUntilMaxFrame && record.waitUntilFrame < record.waitUntilMaxFrame);

    static bool RunTask(ref ExcAction record)
    {
        (s_curId, s_curExcActionCallStack) = (record.id, record.callStack ?? "");
        try
        {
            return record.closure.Invoke();
        }
        catch (Exception e)
        {
            Report("Execute task error.", ref record, e);
            return false;
        }
        finally
        {
            EndCallback();
        }
    }

    static void RunOnce(ref ExcAction record)
    {
        (s_curId, s_curExcActionCallStack) = (record.id, record.callStack ?? "");
        try
        {
            record.closure.VInvoke();
        }
        catch (Exception e)
        {
            Report("Execute deferred action error.", ref record, e);
        }
        finally
        {
            EndCallback();
        }
        try
        {
            onActionEnd?.Invoke(ref record);
        }
        catch (Exception)
        {
            // The hook only measures time; its failure changes nothing.
        }
    }

    static void EndCallback()
    {
        // Nothing followed that could take over the id: the next action is a stranger's.
        if (s_reuseId.Value == s_curId.Value) s_reuseId = default;
        (s_curId, s_curExcActionCallStack) = (default, null);
    }

    static void Report(string what, ref ExcAction record, Exception e)
    {
        GlobalStatus.droppedExceptions++;
        if (record.hasFailed) return;
        record.hasFailed = true;
        if (string.IsNullOrEmpty(record.callStack)) ULogFile.Shared.instance.LogError("{0}\n>>\nexception:{1}", what, e.ToString());
        else ULogFile.Shared.instance.LogError("{0}\n>>\ncreate on stack:\n'{1}'\n>>\nexception:{2}", what, record.callStack, e.ToString());
    }

    static bool ItsTimeToExcute(ref ExcAction record)
    {
        try
        {
            if (onActionBegin?.Invoke(ref record) is { } answer) return answer;
        }
        catch (Exception)
        {
            return true;
        }
        return FrameTimeStat.GetBudgetRemainMS() >= 1 || !Application.isPlaying;
    }
}
