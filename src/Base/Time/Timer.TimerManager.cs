using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

partial class Timer
{
    /// <summary>Advances all timers once per frame.</summary>
    public class TimerManager : Behaviour
    {
        const string Name = "[TimerManager]";

        static readonly Predicate<Timer> s_freeDone = FreeDone;
        static TimerManager? _manager;

        List<Timer> _timers = [], _timersToAdd = [];

        internal static TimerManager? Existing => _manager != null ? _manager : null;

        internal static TimerManager Require()
        {
            if (_manager != null) return _manager;
            TimerManager? found = FindObjectOfType<TimerManager>();
            _manager = found != null ? found : new GameObject(Name).AddComponent<TimerManager>();
            _manager.transform.SetParent(Root.root);
            return _manager;
        }

        public void RegisterTimer(Timer timer) => _timersToAdd.Add(timer);

        public void CancelAllTimers()
        {
            foreach (Timer timer in _timers) timer.Cancel();
            (_timers, _timersToAdd) = ([], []);
        }

        public void PauseAllTimers()
        {
            for (int i = 0, count = _timers.Count; i < count; i++) _timers[i].Pause();
        }

        public void ResumeAllTimers()
        {
            for (int i = 0, count = _timers.Count; i < count; i++) _timers[i].Resume();
        }

        void Update()
        {
            List<Timer> timers = _timers;
            timers.AddRange(_timersToAdd);
            _timersToAdd.Clear();
            // Before any callback runs: one that pauses or cancels all must not reach timers that are back in the pool.
            timers.RemoveAll(s_freeDone);
            // A callback that cancels all begins a new list, which is the next frame's.
            for (int i = 0; i < timers.Count && ReferenceEquals(timers, _timers); i++) timers[i].Update();
        }

        static bool FreeDone(Timer timer)
        {
            if (!timer.isDone) return false;
            Free(timer);
            return true;
        }
    }
}
