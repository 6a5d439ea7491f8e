/*
 * Runs the posted actions of one frame phase. Tick moves newly posted records behind the waiting
 * ones, and ForEach hands each to _Queue_Iterator, which answers whether it is finished and leaves
 * the list. While the phase is locked, new posts go to the deferred list, so the array that
 * ForEach walks stays the same. The _cur fields describe the running action to the code it calls
 * and are reset afterwards, even after an exception.
 */
using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

public static partial class DeferredActionQueue
{
    /// <summary>The clocks as they stood when the tick began.</summary>
    readonly record struct Moment(int Frame, float RealTime, float ScaledTime);

    static void Tick_Update() => Tick(UpdateType.Update);
    static void Tick_PreUpdate() => Tick(UpdateType.PreUpdate);
    static void Tick_LateUpdate() => Tick(UpdateType.LateUpdate);

    static void Tick(UpdateType type)
    {
        Fx.List<ExcAction> queue = m_excActions[(int)type], incoming = m_excDeferredActions[(int)type];
        m_queueLock[(int)type] = true;
        try
        {
            TakeOver(incoming, queue);
            (_curQueue, _curCallType) = (queue, type);
            bool hadAny = queue.Count > 0;
            // The clocks are read once, so a slow action does not make those behind it due within
            // the same pass.
            ForEach(queue, new Moment(Time.frameCount, Time.realtimeSinceStartup, Time.time));
            // A post made by a callback waits in incoming and keeps the phase registered, since
            // _Enqueue registers only when both lists are empty.
            if (hadAny && queue.Count == 0 && incoming.Count == 0 && !Unregister(type)) ULogFile.Shared.instance.LogError("Unregister Global{0} to update.", type);
        }
        finally
        {
            (m_queueLock[(int)type], _curQueue, _curCallType) = (false, null, UpdateType.Invalid);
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
            _curActionQueueIndex = i;
            bool isDone = _Queue_Iterator(ref records[i], now);
            _curActionQueueIndex = -1;
            // Here kept is the next free slot. If B of A, B, C is done, A stays at 0, C is copied
            // from 2 to 1, and slot 2 is cleared below.
            if (!isDone && kept++ == i) continue;
            if (!isDone) records[kept - 1] = records[i];
            // The others no longer find it here: it is done, or lies further ahead now.
            records[i].id = default;
        }
        if (kept == count) return;
        // Lets go of what the callbacks hold.
        Array.Clear(records, kept, count - kept);
        queue.InternalCount = kept;
    }

    static bool _Queue_Iterator(ref ExcAction record, in Moment now)
    {
        // An id of 0 marks a record that leaves the list without being run.
        if (record.id.Value == 0) return true;
        float time = record.timeType == TimeType.RealTime ? now.RealTime : now.ScaledTime;
        // Frame and time must both be reached; a bound of 0 leaves the decision to the other one.
        if (now.Frame < record.waitUntilFrame || time < record.waitUntilTime) return false;
        if (record.continuous)
        {
            // An action that linked the next one to itself has no id any more.
            return RunTask(ref record) || record.id.Value == 0 || (now.Frame >= record.waitUntilMaxFrame && time >= record.waitUntilMaxTime);
        }
        // The hook and the budget are asked only while the action may still be put off; after that
        // it runs however busy the frame is.
        if (CanWait(record, now.Frame, time) && !ItsTimeToExcute(ref record)) return false;
        RunOnce(ref record);
        return true;
    }

    /// <summary>
    /// One open window is enough to wait. With waitUntilFrame 10 and waitUntilMaxFrame 15, frames
    /// 10 to 14 may put the action off; frame 15 may not, unless a time window is still open.
    /// </summary>
    static bool CanWait(in ExcAction record, int frame, float time) =>
        (record.waitUntilMaxTime > 0 && record.waitUntilMaxTime > record.waitUntilTime && time < record.waitUntilMaxTime)
        || (record.waitUntilMaxFrame >= 1 && frame < record.waitUntilMaxFrame && record.waitUntilFrame < record.waitUntilMaxFrame);

    static bool RunTask(ref ExcAction record)
    {
        (_curId, _curExcActionCallStack) = (record.id, record.callStack ?? "");
        try
        {
            return record.closure.Invoke();
        }
        catch (Exception e)
        {
            Report("Execute task error.", ref record, e);
            // Not done, so a task that throws is called again on the next tick until its limits
            // end it.
            return false;
        }
        finally
        {
            (_curId, _curExcActionCallStack) = (default, null);
        }
    }

    static void RunOnce(ref ExcAction record)
    {
        (_curId, _curExcActionCallStack) = (record.id, record.callStack ?? "");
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
            (_curId, _curExcActionCallStack) = (default, null);
        }
        try
        {
            onActionEnd?.Invoke(ref record);
        }
        catch (Exception)
        {
            // The hook only measures.
        }
    }

    static void Report(string what, ref ExcAction record, Exception e)
    {
        GlobalStatus.droppedExceptions++;
        // The flag moves with the record, so a task that keeps throwing is counted each time but
        // logged once.
        if (record.hasFailed) return;
        record.hasFailed = true;
        if (string.IsNullOrEmpty(record.callStack)) ULogFile.Shared.instance.LogError("{0}\n>>\nexception:{1}", what, e.ToString());
        else ULogFile.Shared.instance.LogError("{0}\n>>\ncreate on stack:\n'{1}'\n>>\nexception:{2}", what, record.callStack, e.ToString());
    }

    static bool ItsTimeToExcute(ref ExcAction record)
    {
        try
        {
            // A missing hook and a null answer both lead on to the budget.
            if (onActionBegin?.Invoke(ref record) is { } answer) return answer;
        }
        catch (Exception)
        {
            return true;
        }
        return FrameTimeStat.GetBudgetRemainMS() >= 1 || !Application.isPlaying;
    }
}
