using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>Calls back after a time, once or again and again. Timers are recycled: keep the handle, not the timer.</summary>
public class Timer : IRefable
{
    static ID64Generator s_idGen;

    public SValue context;
    Action<Timer>? _onComplete;
    Action<Timer, float>? _onUpdate;
    double _startTime, _lastUpdateTime;
    ID64 _id;
    ITime? _timeAPI;
    float? _timeElapsedBeforeCancel, _timeElapsedBeforePause;
    Component? _autoDestroyOwner;
    bool _hasAutoDestroyOwner, _isRegistered, _hasClockFailed;

    static Timer() => (SimplePool<Timer>.CreateInstance, SimplePool<Timer>.DtorFunc) = (static () => new Timer(), static timer => timer.Dtor());

    public float duration { get; private set; }
    public bool isLooped { get; set; }
    public bool isCompleted { get; private set; }
    public bool usesRealTime { get; private set; }

    public bool isPaused => _timeElapsedBeforePause != null;
    public bool isCancelled => _timeElapsedBeforeCancel != null;
    public bool isDone => isCompleted || isCancelled || isOwnerDestroyed;
    bool isOwnerDestroyed => _hasAutoDestroyOwner && _autoDestroyOwner == null;

    /// <summary>Somebody has the timer itself and no handle: so it does not serve again.</summary>
    internal bool IsKept { private get; set; }

    public ID64 GetRefID() => _id;

    public static HandleRef<Timer> Register(
        float duration, Action<Timer>? onComplete, Action<Timer, float>? onUpdate = null, bool isLooped = false, bool useRealTime = true,
        Component? autoDestroyOwner = null, ITime? timeAPI = null)
    {
        Timer timer = Allocate(duration, onComplete, onUpdate, isLooped, useRealTime, autoDestroyOwner, timeAPI);
        TimerManager.Require().RegisterTimer(timer);
        return timer;
    }

    /// <summary>Makes a timer without registering it: nothing advances it.</summary>
    public static Timer Allocate(
        float duration, Action<Timer>? onComplete, Action<Timer, float>? onUpdate, bool isLooped, bool usesRealTime,
        Component? autoDestroyOwner, ITime? timeAPI = null)
    {
        Timer timer = SimplePool<Timer>.sharedInstance.Allocate();
        timer._id = s_idGen.GenerateUUID();
        (timer.duration, timer._onComplete, timer._onUpdate) = (duration, onComplete, onUpdate);
        (timer.isLooped, timer.usesRealTime, timer._timeAPI) = (isLooped, usesRealTime, timeAPI);
        (timer._autoDestroyOwner, timer._hasAutoDestroyOwner) = (autoDestroyOwner, autoDestroyOwner is not null);
        timer._startTime = timer._lastUpdateTime = timer.GetWorldTime();
        return timer;
    }

    public static void Free(Timer? o) => Free(ref o);

    /// <summary>Ends the timer. One that is registered goes back to the pool a little later.</summary>
    public static void Free(ref Timer? o)
    {
        (Timer? timer, o) = (o, null);
        if (timer == null || timer._id.Value == 0) return;
        timer.Cancel();
        timer._id = ID64.Zero;
        if (!timer._isRegistered) Recycle(timer);
    }

    static void Recycle(Timer timer)
    {
        Timer? spare = timer;
        if (timer.IsKept) (timer._onComplete, timer._onUpdate, timer._id, timer.context) = (null, null, ID64.Zero, default);
        else SimplePool<Timer>.sharedInstance.Free(ref spare);
    }

    public void Cancel()
    {
        if (!isDone) (_timeElapsedBeforeCancel, _timeElapsedBeforePause) = (GetTimeElapsed(), null);
    }

    public void Pause()
    {
        if (!isPaused && !isDone) _timeElapsedBeforePause = GetTimeElapsed();
    }

    public void Resume()
    {
        if (!isPaused || isDone) return;
        _startTime = GetStartTime();
        _timeElapsedBeforePause = null;
    }

    public static void Cancel(Timer? timer) => timer?.Cancel();
    public static void Pause(Timer? timer) => timer?.Pause();
    public static void Resume(Timer? timer) => timer?.Resume();

    public static void CancelAllRegisteredTimers() => TimerManager.Existing?.CancelAllTimers();
    public static void PauseAllRegisteredTimers() => TimerManager.Existing?.PauseAllTimers();
    public static void ResumeAllRegisteredTimers() => TimerManager.Existing?.ResumeAllTimers();

    /// <summary>Never more than the duration.</summary>
    public float GetTimeElapsed() => isCompleted ? duration : Math.Min(GetRealTimeElapsed(), duration);
    public float GetRealTimeElapsed() => _timeElapsedBeforeCancel ?? _timeElapsedBeforePause ?? (float)(GetWorldTime() - _startTime);
    public float GetTimeRemaining() => duration - GetTimeElapsed();
    public float GetRatioComplete() => GetTimeElapsed() / duration;
    public float GetRatioRemaining() => GetTimeRemaining() / duration;

    /// <summary>A clock of the game's that fails stands still.</summary>
    public double GetWorldTime()
    {
        if (_timeAPI == null) return usesRealTime ? Time.realtimeSinceStartupAsDouble : Time.timeAsDouble;
        try
        {
            return _timeAPI.time;
        }
        catch (Exception e)
        {
            if (!_hasClockFailed) ULogFile.Shared.instance.LogException(e);
            _hasClockFailed = true;
            return _lastUpdateTime;
        }
    }

    public double GetFireTime() => GetStartTime() + duration;
    public float GetTimeDelta() => (float)(GetWorldTime() - _lastUpdateTime);

    /// <summary>When the round began. As long as the timer is paused, this moves on with the clock.</summary>
    double GetStartTime() => _timeElapsedBeforePause is { } elapsed ? GetWorldTime() - elapsed : _startTime;

    void Update()
    {
        if (isDone) return;
        _lastUpdateTime = GetWorldTime();
        if (isPaused) return;
        Guard(_onUpdate, static (timer, onUpdate) => onUpdate(timer, timer.GetTimeElapsed()));
        if (isDone || isPaused || GetWorldTime() < GetFireTime()) return;
        Guard(_onComplete, static (timer, onComplete) => onComplete(timer));
        // Read after the callback, which may change it.
        if (isLooped) BeginRound();
        else isCompleted = true;
    }

    void BeginRound()
    {
        _startTime = GetWorldTime();
        if (isPaused) _timeElapsedBeforePause = 0;
    }

    void Guard<T>(T? callback, Action<Timer, T> call) where T : Delegate
    {
        if (callback == null) return;
        try
        {
            call(this, callback);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
    }

    void Dtor()
    {
        (_onComplete, _onUpdate, _autoDestroyOwner, _timeAPI, context) = (null, null, null, null, default);
        (_startTime, _lastUpdateTime, _id, duration) = (0, 0, ID64.Zero, 0);
        (_timeElapsedBeforeCancel, _timeElapsedBeforePause) = (null, null);
        _hasAutoDestroyOwner = isLooped = isCompleted = usesRealTime = _isRegistered = _hasClockFailed = false;
    }

    /// <summary>Advances all timers once per frame.</summary>
    public class TimerManager : Behaviour
    {
        const string Name = "[TimerManager]";

        static readonly Predicate<Timer> s_freeDone = FreeDone;
        static TimerManager? s_manager;

        readonly List<Timer> _timers = [], _timersToAdd = [];

        internal static TimerManager? Existing => s_manager != null ? s_manager : null;

        internal static TimerManager Require()
        {
            if (s_manager != null) return s_manager;
            TimerManager? found = FindObjectOfType<TimerManager>();
            s_manager = found != null ? found : new GameObject(Name).AddComponent<TimerManager>();
            s_manager.transform.SetParent(Root.root);
            return s_manager;
        }

        public void RegisterTimer(Timer timer)
        {
            if (timer._isRegistered) return;
            timer._isRegistered = true;
            _timersToAdd.Add(timer);
        }

        public void CancelAllTimers()
        {
            foreach (Timer timer in _timers) timer.Cancel();
            foreach (Timer timer in _timersToAdd) timer.Cancel();
        }

        public void PauseAllTimers()
        {
            foreach (Timer timer in _timers) timer.Pause();
            foreach (Timer timer in _timersToAdd) timer.Pause();
        }

        public void ResumeAllTimers()
        {
            foreach (Timer timer in _timers) timer.Resume();
            foreach (Timer timer in _timersToAdd) timer.Resume();
        }

        void Update()
        {
            _timers.AddRange(_timersToAdd);
            _timersToAdd.Clear();
            // Before any callback runs: one that pauses or cancels all must not reach timers that are back in the pool.
            _timers.RemoveAll(s_freeDone);
            // Timers that callbacks start go into another list, so that this one stays as it is.
            foreach (Timer timer in _timers) timer.Update();
        }

        static bool FreeDone(Timer timer)
        {
            if (!timer.isDone) return false;
            Recycle(timer);
            return true;
        }
    }
}
