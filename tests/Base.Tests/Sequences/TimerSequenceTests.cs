/*
 * Holds timers that run on a clock of the test's own against a model made of a plain list. Both
 * get the same random steps through Subject.Play; Do carries out an action, and a frame lets due
 * timers reach Called, which may do a further step inside the callback. The clock moves by 1 per
 * wait or frame, so waits before a frame make timers overdue. The order of callbacks and the frame
 * marks must agree.
 */
using System.Collections.Generic;
using Engine;
using Morvek.Base;

/// <summary>Timers that are added, paused, resumed and cancelled by their own callbacks, and in frames that take long.</summary>
public class TimerSequenceTests
{
    /// <summary>
    /// With three of the twelve entries, a frame is drawn one time in four.
    /// </summary>
    static readonly string[] s_actions =
        ["add", "add a looped", "pause", "resume", "cancel", "pause all", "resume all", "cancel all", "wait", "frame", "frame", "frame"];

    static float Duration(int item) => item + 1;

    sealed class Timers : Subject, ITime
    {
        readonly HeadlessHost _host = TestHost.Get();
        readonly HandleRef<Timer>[] _timers = new HandleRef<Timer>[Items];

        public float time { get; private set; }
        public float timeScale => 1;
        public float deltaTime => 1;
        public float fixedDeltaTime => 1;
        public float unscaledTime => time;

        protected override void Do(string action, int item)
        {
            Timer? timer = _timers[item].refvalue;
            switch (action)
            {
                // Matches when the item has no timer or a finished one. With a live timer the add
                // matches no case and does nothing, as in the model.
                case "add" or "add a looped" when timer is not { isDone: false }:
                    _timers[item] = Timer.Register(Duration(item), _ => Called(item), isLooped: action != "add", timeAPI: this);
                    break;
                case "pause": Timer.Pause(timer); break;
                case "resume": Timer.Resume(timer); break;
                case "cancel": Timer.Cancel(timer); break;
                case "pause all": Timer.PauseAllRegisteredTimers(); break;
                case "resume all": Timer.ResumeAllRegisteredTimers(); break;
                case "cancel all": Timer.CancelAllRegisteredTimers(); break;
                case "wait" or "frame": time++; break;
            }
            // A callback cannot run another frame.
            if (action == "frame" && !_isInFrame) Frame();
        }

        /// <summary>
        /// Set while the host steps: a frame asked for by a callback then only moves the clock.
        /// </summary>
        bool _isInFrame;

        void Frame()
        {
            _isInFrame = true;
            Calls.Add("|");
            _host.Step(0);
            _isInFrame = false;
        }

        internal override string Play(IReadOnlyList<Step> steps)
        {
            string calls = base.Play(steps);
            // Registered timers are reached through static methods, so those left over would still
            // be there in the next sequence.
            Timer.CancelAllRegisteredTimers();
            return calls;
        }
    }

    sealed class Model : Subject
    {
        sealed class Entry
        {
            internal int Item;
            internal float Elapsed;
            internal bool IsLooped, IsPaused;
        }

        readonly List<Entry> _timers = [];
        bool _isInFrame;

        protected override void Do(string action, int item)
        {
            Entry? timer = _timers.Find(timer => timer.Item == item);
            switch (action)
            {
                case "add" or "add a looped" when timer == null: _timers.Add(new Entry { Item = item, IsLooped = action != "add" }); break;
                case "pause" or "resume" when timer != null: timer.IsPaused = action == "pause"; break;
                case "cancel" when timer != null: _timers.Remove(timer); break;
                case "pause all" or "resume all": _timers.ForEach(timer => timer.IsPaused = action == "pause all"); break;
                case "cancel all": _timers.Clear(); break;
                case "wait" or "frame": _timers.ForEach(static timer => timer.Elapsed += timer.IsPaused ? 0 : 1); break;
            }
            if (action == "frame" && !_isInFrame) Frame();
        }

        void Frame()
        {
            _isInFrame = true;
            Calls.Add("|");
            // The copy lets callbacks change the list and keeps timers added in this frame out of
            // it; the test below then skips those that an earlier callback cancelled or paused.
            foreach (Entry timer in _timers.ToArray())
            {
                if (!_timers.Contains(timer) || timer.IsPaused || timer.Elapsed < Duration(timer.Item)) continue;
                Called(timer.Item);
                // Reset after the callback, so surplus time is lost: a looped timer of 3 that
                // stands at 5 is called once and then needs 3 more. The entry is still listed
                // during its own callback, so adding the same item there does nothing.
                timer.Elapsed = 0;
                if (!timer.IsLooped) _timers.Remove(timer);
            }
            _isInFrame = false;
        }
    }

    [Fact]
    public void Timers_change_each_other_while_they_run() =>
        Subject.Compare(s_actions, static steps => new Model().Play(steps), static steps => new Timers().Play(steps));
}
