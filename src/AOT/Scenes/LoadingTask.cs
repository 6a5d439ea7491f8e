using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Core;

namespace Morvek.Base;

/// <summary>Runs the steps of a loading screen one after the other, one call per frame, and tells how far they are together. Main thread.</summary>
public sealed class LoadingTask
{
    public enum State { Failed = -1, None = 0, Loading = 1, Done = 2 }

    const float LargestWeight = 100, SmallestSum = 0.125f;

    readonly LinkedList<Task> _loadTasks = [];
    State _state, _reportTextState;
    float _progress;
    int _startTimeMS, _loadingElapsedMS, _reportTextLine = -1;
    string? _reportText;

    /// <summary>The step that runs at the moment.</summary>
    public static Task? current { get; private set; }

    public float progress => _progress;
    public bool done => _state == State.Done;
    public State state => _state;
    public int loadingElapsedMS => _loadingElapsedMS;

    /// <summary>The beacon of the first step's end, the others follow; 0 for none.</summary>
    public int webGameProgressorRecord { get; set; }

    public int reportTextLine => _loadTasks.First?.Value.line ?? -1;
    public string reportText => GetReportText(out _, out _);

    public void Add(string info, float weight, Func<State, State> function, int line = -1) =>
        Add(info, weight, state => (state = function(state), state == State.Done ? 1 : 0), 0, line);

    /// <param name="function">Goes on with the step, and tells its state and how far it is, from 0 to 1.</param>
    public void Add(string info, float weight, Func<State, (State, float)> function, int line = -1) => Add(info, weight, function, 1, line);

    public bool HasTask(string info) => _loadTasks.Any(task => task.info.Equals(info, StringComparison.OrdinalIgnoreCase));

    public void Start()
    {
        if (_state != State.None) return;
        (_startTimeMS, _loadingElapsedMS, _state, _progress) = (Utils.GetSystemTicksMS(), 0, State.Loading, 0);
        ShareOut();
    }

    public void Tick()
    {
        if (_state != State.Loading) return;
        using var scope = new FunctionCallStackScope(0);
        if (_loadTasks.First is { } first) Run(first.Value);
        if (_loadTasks.Count == 0) End(State.Done);
    }

    /// <param name="dirty">It is another text than before.</param>
    /// <param name="index">Which step runs; -1 for none.</param>
    public string GetReportText(out bool dirty, out int index)
    {
        int line = reportTextLine;
        index = _loadTasks.First?.Value.index ?? -1;
        dirty = _reportText == null || line != _reportTextLine || _state != _reportTextState;
        if (!dirty) return _reportText!;
        (_reportTextLine, _reportTextState) = (line, _state);
        return _reportText = _state switch
        {
            State.Done => "Done",
            State.Loading => $"Loading ({line})",
            State.Failed => $"Fail ({line})",
            _ => "",
        };
    }

    void Add(string info, float weight, Func<State, (State, float)> function, float progressOfFailure, int line)
    {
        _loadTasks.AddLast(new Task(info, Math.Clamp(weight, 0, LargestWeight), function, progressOfFailure, _loadTasks.Count, line));
        if (_state == State.Loading) ShareOut();
    }

    /// <summary>Gives the steps that have not begun their shares of what is left of the bar.</summary>
    void ShareOut()
    {
        float offset = _loadTasks.First?.Value is { startTimeMS: not 0 } running ? running.progressOffset + running.weight : _progress, left = 1 - offset;
        float sum = MathF.Max(SmallestSum, _loadTasks.Sum(static task => task.startTimeMS == 0 ? task.size : 0));
        foreach (Task task in _loadTasks)
        {
            if (task.startTimeMS != 0) continue;
            (task.weight, task.woffset) = (task.size / sum * left, offset);
            offset += task.weight;
        }
    }

    void Run(Task task)
    {
        bool isFresh = task.startTimeMS == 0, wasWaiting = task.state == State.None;
        // The progress so far is where a step begins, also one that waits at first.
        if (isFresh) (task.startTimeMS, task.progressOffset) = (Math.Max(1, Utils.GetSystemTicksMS()), _progress);
        current = task;
        try
        {
            task.Tick();
        }
        finally
        {
            current = null;
        }
        if (wasWaiting && !task.done) task.progress = 0;
        _progress = task.progressOffset + task.progress * task.weight;
        if (task.state == State.Failed) End(State.Failed);
        if (task.done) Finish(task);
    }

    void Finish(Task task)
    {
        ULogFile.Shared.instance.Log(
            "LoadingTask [{0}]: {1} done, {2}%, elapsed = {3}/s", task.index, task.info, (int)(_progress * 100),
            Utils.TimeMSToSec(Utils.GetSystemTicksMS() - task.startTimeMS));
        if (webGameProgressorRecord != 0) WebGameProgressorAPI.Post(webGameProgressorRecord + task.index, null, true, true);
        _loadTasks.RemoveFirst();
    }

    void End(State state) => (_state, _loadingElapsedMS) = (state, Utils.GetSystemTicksMS() - _startTimeMS);

    /// <summary>One step.</summary>
    public sealed class Task
    {
        readonly Func<State, (State, float)> _function;
        readonly float _progressOfFailure;
        /// <summary>The weight that the caller gave it.</summary>
        internal readonly float size;
        internal float progressOffset;
        internal int startTimeMS;

        internal Task(string info, float weight, Func<State, (State, float)> function, float progressOfFailure, int index, int line) =>
            (this.info, this.weight, size, _function, _progressOfFailure, this.index, this.line) =
                (info, weight, weight, function, progressOfFailure, index, line);

        public string info { get; }
        public int index { get; }
        /// <summary>Free for the caller, and shown in the status text.</summary>
        public int line { get; }
        public State state { get; private set; }

        /// <summary>From the start on, the step's share of the whole, and that of the steps before it.</summary>
        public float weight { get; internal set; }
        public float woffset { get; internal set; }

        public float progress { get; set => field = Math.Clamp(value, 0, 1); }
        public bool done => state == State.Done;
        public bool finished => state is State.Done or State.Failed;

        /// <summary>These two are free for the step's function.</summary>
        public int context { get; set; }
        public object? contextObject { get; set; }

        internal void Tick()
        {
            if (finished) return;
            try
            {
                (state, progress) = _function(state);
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
                (state, progress) = (State.Failed, _progressOfFailure);
            }
            if (done) progress = 1;
        }
    }
}
