/*
 * Plays sequences of pushes, pops, scene launches and frames against the scene manager and checks
 * rules instead of a second model: the expected answer is an empty text, and each broken rule adds
 * a fault. State and Scene record what they have been told and complain of a callback that doesn't
 * fit. Each state callback also calls Game.Tell, from which further steps can run in the midst of
 * a transition. Game.Play finally lets things settle, empties the stack and looks for anything
 * left open.
 */
using System.Collections.Generic;
using Morvek.GameManager;

/// <summary>States that push and pop each other from their own callbacks, and scenes that change meanwhile.</summary>
public class StateSequenceTests
{
    static readonly string[] s_actions =
        ["push", "push a ticking", "push a closing", "pop", "pop the top", "pop all", "launch", "update", "update", "update", "update"];

    /// <summary>What a state has been told last.</summary>
    enum Told { Nothing, Enter, Suspend, Resume, Leave, Release }

    sealed class Manager : IGameSceneManager;

    sealed class Scene(List<string> faults) : IGameScene(1)
    {
        internal bool IsOpen { get; private set; }

        public override void OnEnterScene() => IsOpen = true;

        public override void OnExitScene()
        {
            if (!IsOpen) faults.Add("a scene ended twice");
            IsOpen = false;
        }
    }

    sealed class State(int item, Game game) : IGameState
    {
        Told _told;

        internal bool IsOpen => _told is Told.Enter or Told.Suspend or Told.Resume;
        internal int Ticks { get; private set; }

        void Tell(Told now, bool isRight)
        {
            if (!isRight) game.Faults.Add($"{now} of {item} after {_told}");
            // Recorded before the game is told, since that call may bring further callbacks to
            // this same state. Set afterwards, it would overwrite the newer one.
            _told = now;
            game.Tell(item);
        }

        public override void OnEnter(StateCue cue) => Tell(Told.Enter, _told == Told.Nothing);
        public override void OnSuspend(StateCue cue) => Tell(Told.Suspend, _told is Told.Enter or Told.Resume);
        public override void OnResume(StateCue cue) => Tell(Told.Resume, _told == Told.Suspend);
        public override void OnLeave(StateCue cue) => Tell(Told.Leave, IsOpen);
        /// <summary>
        /// A state may be released without having been entered, but not while it is open.
        /// </summary>
        public override void OnRelease() => Tell(Told.Release, _told is Told.Nothing or Told.Leave);

        public override bool OnUpdate(float deltaTime)
        {
            // A state that ticks beneath another must not have been suspended; after Suspend, only
            // a Resume makes updates right again.
            if (_told is not (Told.Enter or Told.Resume)) game.Faults.Add($"Update of {item} after {_told}");
            Ticks++;
            game.Tell(item);
            return true;
        }
    }

    sealed class Game : Subject
    {
        const int Enough = 200;

        internal readonly List<string> Faults = [];

        readonly Manager _manager = new();
        readonly State?[] _latest = new State?[Items];
        readonly List<State> _all = [];
        readonly List<Scene> _scenes = [];
        bool _isInFrame;

        internal Game()
        {
            // The launch and two frames give the game a current scene before the first step, as
            // Push and the pops use Current without a null check.
            Launch();
            Update();
            Update();
        }

        IGameScene Current => _manager.GetCurrentTickScene()!;

        internal void Tell(int item) => Called(item);

        void Launch()
        {
            var scene = new Scene(Faults);
            if (_manager.LaunchGameScene(scene)) _scenes.Add(scene);
        }

        void Update()
        {
            // A step run from inside a callback may ask for a frame, and frames must not nest.
            if (_isInFrame) return;
            _isInFrame = true;
            _manager.Update(1);
            _isInFrame = false;
        }

        protected override void Do(string action, int item)
        {
            switch (action)
            {
                case "push": Push(item, ReservedAction.Suspend); break;
                case "push a ticking": Push(item, ReservedAction.TickAndRender); break;
                case "push a closing": Push(item, ReservedAction.Terminate); break;
                // Without an accepted push of this item the step does nothing. The entry stays
                // after a pop, so states that have already left are popped again too.
                case "pop" when _latest[item] is { } state: Current.PopState(state); break;
                case "pop the top": Current.PopState(null); break;
                case "pop all": Current.PopAll(); break;
                case "launch": Launch(); break;
                case "update": Update(); break;
            }
        }

        void Push(int item, ReservedAction action)
        {
            var state = new State(item, this);
            // A refused state is not tracked, so it is neither popped later nor expected to leave.
            if (!Current.PushState(state, null, action, false)) return;
            _latest[item] = state;
            _all.Add(state);
        }

        internal override string Play(IReadOnlyList<Step> steps)
        {
            base.Play(steps);
            for (int i = 0; i < Enough; i++) Update();
            var top = (State?)Current.GetCurrentState();
            // With no top state this is -1, while the later reading is null; the two differ, so an
            // empty stack is no fault.
            int ticks = top?.Ticks ?? -1;
            Update();
            if (top?.Ticks == ticks) Faults.Add("the top state sleeps");

            // One PopAll may not be enough, because callbacks can push again while states leave.
            // The bound keeps a stack that never empties from hanging the test.
            for (int i = 0; i < Enough && Current.GetCurrentState() != null; i++)
            {
                Current.PopAll();
                Update();
            }
            if (_all.Exists(static state => state.IsOpen)) Faults.Add("a state never left");
            // States are checked before this call, so that it can't hide one left open. Scenes are
            // checked after it, since it has to end the last one.
            _manager.Uninitialize();
            if (_scenes.Exists(static scene => scene.IsOpen)) Faults.Add("a scene never ended");
            return string.Join(", ", Faults);
        }
    }

    [Fact]
    public void States_change_each_other_while_they_are_called() => Subject.Compare(s_actions, static _ => "", static steps => new Game().Play(steps));
}
