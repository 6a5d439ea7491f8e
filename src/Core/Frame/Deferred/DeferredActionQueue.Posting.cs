/*
 * Turns a callback and its timing into a queued record and returns the id for it, which Cancel,
 * Expire and IsAlive take. Each public method goes the same way: _PreAlloc yields a record,
 * FuncClosure stores the callback in it, and a private helper sets the limits and calls _Enqueue.
 * The helpers differ in whether the limits are frame numbers or seconds, and in whether the record
 * runs once or is continuous. The limits are absolute, reckoned from the moment of posting. The
 * record is passed by ref throughout, so all steps write to the same one.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Generators;

namespace Morvek.Core;

public static partial class DeferredActionQueue
{
    /// <summary>Runs once, in the phase's first tick after so many frames.</summary>
    public static ID64 PostAction(Action action, int waitFrame = 0, UpdateType type = UpdateType.Default)
    {
        // The type goes in by ref, so _PreAlloc can change it; the later steps must use the value
        // it leaves, not the caller's.
        ref ExcAction record = ref _PreAlloc(ref type);
        // An Action goes into the same bool closure as the tasks of PostTick and PostTask, so one
        // kind of record serves both.
        FuncClosure<bool>.Init(ref record.closure, action);
        return OnceAtFrame(ref record, type, waitFrame);
    }

    [Overloads(4)]
    public static ID64 PostAction<T1>(Action<T1> action, T1 arg1, int waitFrame = 0, UpdateType type = UpdateType.Default)
    {
        ref ExcAction record = ref _PreAlloc(ref type);
        // The argument is stored beside the action, which lets a caller pass a value without a
        // capturing lambda.
        FuncClosure<bool>.Init(ref record.closure, action, arg1);
        return OnceAtFrame(ref record, type, waitFrame);
    }

    /// <summary>Runs once, after so many seconds.</summary>
    public static ID64 DelayAction(Action action, float waitTime, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref _PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, action);
        // A longest delay of 0 makes both time limits equal, so there is no span in which the
        // action could be held back for a quieter frame.
        return OnceAtTime(ref record, type, timeType, waitTime, 0);
    }

    [Overloads(4)]
    public static ID64 DelayAction<T1>(Action<T1> action, T1 arg1, float waitTime, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref _PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, action, arg1);
        return OnceAtTime(ref record, type, timeType, waitTime, 0);
    }

    /// <summary>Runs once, in a frame that has time to spare, at the latest when the longest delay has passed.</summary>
    public static ID64 PostSmoothAction(
        Action action, float waitTime = 0, float maxDelayTime = DefaultSmoothTime, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref _PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, action);
        // Posted at 10 s with waitTime 1 and maxDelayTime 0.5, the limits are 11 and 11.5; between
        // them the action depends on a frame with time to spare.
        return OnceAtTime(ref record, type, timeType, waitTime, maxDelayTime);
    }

    [Overloads(4)]
    public static ID64 PostSmoothAction<T1>(
        Action<T1> action, T1 arg1, float waitTime = 0, float maxDelayTime = DefaultSmoothTime, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref _PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, action, arg1);
        return OnceAtTime(ref record, type, timeType, waitTime, maxDelayTime);
    }

    /// <summary>Runs every frame until it answers true, for at most so many frames more than one; below 0 without limit.</summary>
    public static ID64 PostTick(Func<bool> task, int frames = -1, int delayFrames = 0, UpdateType type = UpdateType.Default)
    {
        ref ExcAction record = ref _PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, task);
        return EveryFrame(ref record, type, frames, delayFrames);
    }

    [Overloads(4)]
    public static ID64 PostTick<T1>(Func<T1, bool> task, T1 arg1, int frames = -1, int delayFrames = 0, UpdateType type = UpdateType.Default)
    {
        ref ExcAction record = ref _PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, task, arg1);
        return EveryFrame(ref record, type, frames, delayFrames);
    }

    /// <summary>Runs every frame until it answers true or the duration has passed; below 0 without limit.</summary>
    public static ID64 PostTask(Func<bool> task, float duration = -1, float delayTime = 0, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref _PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, task);
        return ForSeconds(ref record, type, timeType, duration, delayTime);
    }

    [Overloads(4)]
    public static ID64 PostTask<T1>(
        Func<T1, bool> task, T1 arg1, float duration = -1, float delayTime = 0, UpdateType type = UpdateType.Default, TimeType timeType = TimeType.RealTime)
    {
        ref ExcAction record = ref _PreAlloc(ref type);
        FuncClosure<bool>.Init(ref record.closure, task, arg1);
        return ForSeconds(ref record, type, timeType, duration, delayTime);
    }

    static ID64 OnceAtFrame(ref ExcAction record, UpdateType type, int waitFrame)
    {
        // Both limits are the same frame: posted in frame 100 with waitFrame 3, both are 103.
        record.waitUntilFrame = record.waitUntilMaxFrame = Time.frameCount + waitFrame;
        return _Enqueue(type, ref record);
    }

    static ID64 OnceAtTime(ref ExcAction record, UpdateType type, TimeType timeType, float waitTime, float maxDelayTime)
    {
        record.timeType = timeType;
        record.waitUntilTime = Now(timeType) + waitTime;
        // Counted from the earliest time and not from now, so a longer waitTime does not eat into
        // the allowed delay.
        record.waitUntilMaxTime = record.waitUntilTime + maxDelayTime;
        return _Enqueue(type, ref record);
    }

    static ID64 EveryFrame(ref ExcAction record, UpdateType type, int frames, int delayFrames)
    {
        // Marks the record as one that runs again until its task answers true or its limit is
        // reached.
        record.continuous = true;
        record.waitUntilFrame = Time.frameCount + delayFrames;
        // Posted in frame 100 with delayFrames 2 and frames 3, the limits are 102 and 105.
        // Counting both ends that is four frames, hence the "one more" of PostTick. Any negative
        // count means no limit.
        record.waitUntilMaxFrame = frames < 0 ? int.MaxValue : record.waitUntilFrame + frames;
        return _Enqueue(type, ref record);
    }

    static ID64 ForSeconds(ref ExcAction record, UpdateType type, TimeType timeType, float duration, float delayTime)
    {
        (record.continuous, record.timeType) = (true, timeType);
        // Must be read from the clock stored in timeType, or the limits could not be compared with
        // it later.
        record.waitUntilTime = Now(timeType) + delayTime;
        // The duration starts when the delay ends: posted at 10 s with delayTime 1 and duration 5,
        // the limits are 11 and 16. Any negative duration means no limit.
        record.waitUntilMaxTime = duration < 0 ? float.MaxValue : record.waitUntilTime + duration;
        return _Enqueue(type, ref record);
    }

    /// <summary>
    /// Any type other than RealTime is measured on Time.time.
    /// </summary>
    static float Now(TimeType timeType) => timeType == TimeType.RealTime ? Time.realtimeSinceStartup : Time.time;
}
