using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.GameManager;

/// <summary>
/// A stack of states; the top one is the current one. States join and leave it in <see cref="_Update_Internal"/> only. What one of them
/// fails at is logged, and counts as done.
/// </summary>
public abstract class IGameScene(int id)
{
    readonly LinkedList<StateCue> _stateStack = [], _newSceneStack = [];
    protected readonly StackLock m_lock = new();
    readonly LinkedList<IGameState> _dynamicStateContainer = [];
    StateCue? _entering;
    bool _isExited;
    int _id = id;

    /// <summary>Whether a transition out has got this frame's time: it counts once, however often the passes run in the frame.</summary>
    bool _isTimeSpent;

    public virtual bool OnProcessTransition() => true;
    public virtual void OnEnterScene() { }
    public virtual void OnExitScene() { }
    public virtual void OnBeginRender() { }
    public virtual void OnEndRender() { }
    public virtual void OnUpdate(float deltaTime) { }

    /// <summary>Scenes that know their states by number override this.</summary>
    protected virtual bool PushState(uint SceneTypeID, object? arg, ReservedAction InReserved) => false;

    public virtual void DeleteState(IGameState state) => _dynamicStateContainer.Remove(state);

    /// <summary>The state joins the stack with the next update. False while states are being entered.</summary>
    public bool PushState(IGameState? state, object? arg, ReservedAction inReserved, bool isDynamicState)
    {
        if (state == null || m_lock.newLocked()) return false;
        var cue = new StateCue(state, arg, inReserved, isDynamicState);
        if ((_newSceneStack.Last ?? _stateStack.Last)?.Value is { } before)
        {
            before.SetNextState(state);
            cue.SetPrevState(before.state);
        }
        _newSceneStack.AddLast(cue);
        if (isDynamicState) _dynamicStateContainer.AddLast(state);
        return true;
    }

    public void PushState<T>(T SceneTypeID, object? arg, ReservedAction InReserved) where T : IConvertible =>
        PushState(SceneTypeID.ToUInt32(null), arg, InReserved);

    /// <summary>The reserved action says what becomes of the present state.</summary>
    public void ChangeToState<T>(T SceneTypeID, object? arg, ReservedAction InReserved) where T : IConvertible =>
        PushState(SceneTypeID.ToUInt32(null), arg, InReserved);

    /// <summary>
    /// The caller begins to leave, if it is the current state, has been entered and does not leave already. Without a caller the topmost
    /// state that can leave does.
    /// </summary>
    public bool PopState(IGameState? caller)
    {
        for (var node = _stateStack.Last; node != null; node = node.Previous)
        {
            StateCue cue = node.Value;
            if (caller != null && cue.state != caller) return false;
            bool canLeave = cue.GetState() is not (StateType.New or StateType.TransOut) || (caller != null && IsBeingEntered(cue));
            if (canLeave)
            {
                cue.SetState(StateType.TransOut);
                if (node.Previous is { } below) cue.SetNextState(below.Value.state);
            }
            if (canLeave || caller != null) return canLeave;
        }
        return false;
    }

    /// <summary>All states leave, one after the other from the top.</summary>
    public bool PopAll()
    {
        if (_stateStack.Count == 0) return false;
        for (var node = _stateStack.First; node != null; node = node.Next)
        {
            if (node.Next is { } above) node.Value.SetNextState(above.Value.state);
            StateType state = node.Value.GetState();
            bool isUnused = state == StateType.New && !IsBeingEntered(node.Value);
            if (state != StateType.TransOut) node.Value.SetState(isUnused ? StateType.Exited : StateType.TransOut);
        }
        return true;
    }

    /// <summary>A state that ends itself or all while it is being entered has to be left like any other.</summary>
    bool IsBeingEntered(StateCue cue) => cue == _entering && cue.GetState() == StateType.New;

    public IGameState? GetCurrentState() => GetCurrentStateCue()?.state;
    public StateCue? GetCurrentStateCue() => _stateStack.Last?.Value;

    public T? GetState<T>() where T : class => GetState(out T? state) ? state : null;

    /// <summary>The topmost state of that kind.</summary>
    public bool GetState<T>(out T? scene) where T : class
    {
        for (var node = _stateStack.Last; node != null; node = node.Previous)
        {
            if ((scene = node.Value.state as T) != null) return true;
        }
        scene = null;
        return false;
    }

    public bool WantExit() => _isExited;
    public int GetId() => _id;

    public static StateType _ActionToState(ReservedAction action) => ((uint)action & ~StateCue.FlagMask & ~2u) == 0 ? StateType.Suspend : StateType.Running;

    public void _Enter_Internal()
    {
        _isExited = false;
        Utils.PCall(OnEnterScene);
    }

    public void _Update_Internal(float deltaTime)
    {
        _isTimeSpent = false;
        Update(deltaTime);
        RemoveExited();
        LeaveFinished(deltaTime);
        EnterPending();
        if (_stateStack.Count == 0) return;
        using var walk = new SLockStack(m_lock);
        if (PreTickTop(deltaTime)) Tick(deltaTime);
    }

    /// <summary>Goes on until nothing joins or leaves any more; true when something did.</summary>
    public bool _Update_Finished(float deltaTime)
    {
        bool any = false;
        while (RemoveExited() | LeaveFinished(deltaTime) | EnterPending()) any = true;
        return any;
    }

    public void _Render_Internal() { }

    public void _Exit_Internal()
    {
        if (_isExited) return;
        _isExited = true;
        foreach (StateCue cue in _stateStack) Release(cue);
        using (new NSLockStack(m_lock))
        {
            foreach (StateCue cue in _newSceneStack) Release(cue);
        }
        _stateStack.Clear();
        _newSceneStack.Clear();
        _dynamicStateContainer.Clear();
        Utils.PCall(OnExitScene);
    }

    void Update(float dt)
    {
        try
        {
            OnUpdate(dt);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
    }

    void Release(StateCue cue)
    {
        if (cue.IsEntered) Leave(cue);
        Utils.PCall(cue.state.OnRelease);
        Delete(cue);
    }

    static void Leave(StateCue cue) => Utils.PCall(cue.state.OnLeave, cue);

    void Delete(StateCue cue)
    {
        if (cue.isDynamicState) Utils.PCall(DeleteState, cue.state);
    }

    /// <summary>Gives the state its time. A transition that fails is over, and an update that fails does not end the state.</summary>
    static bool Step(StateCue cue, float dt)
    {
        try
        {
            return cue.GetState() switch
            {
                StateType.TransIn => cue.state.OnTransitionIn(dt),
                StateType.TransOut => cue.state.OnTransitionOut(dt),
                _ => cue.state.OnUpdate(dt),
            };
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return true;
        }
    }

    bool RemoveExited()
    {
        using var walk = new SLockStack(m_lock);
        bool any = false;
        for (LinkedListNode<StateCue>? node = _stateStack.First, next; node != null; node = next)
        {
            next = node.Next;
            if (node.Value.GetState() != StateType.Exited) continue;
            Delete(node.Value);
            Withdraw(node.Value);
            _stateStack.Remove(node);
            any = true;
        }
        return any;
    }

    bool LeaveFinished(float dt)
    {
        bool any = false;
        while (_stateStack.Last is { } top && top.Value.GetState() == StateType.TransOut && TransitOut(top.Value, dt))
        {
            using var walk = new SLockStack(m_lock);
            LeaveTop();
            any = true;
        }
        return any;
    }

    bool TransitOut(StateCue cue, float dt)
    {
        using var walk = new SLockStack(m_lock);
        float time = _isTimeSpent ? 0 : dt;
        _isTimeSpent = true;
        return Step(cue, time);
    }

    void LeaveTop()
    {
        StateCue top = _stateStack.Last!.Value;
        Leave(top);
        top.SetState(StateType.Exited);
        Delete(top);
        _stateStack.RemoveLast();
        Withdraw(top);
    }

    /// <summary>Takes back what a leaving state had asked of the states below it.</summary>
    void Withdraw(StateCue leaving)
    {
        for (var node = _stateStack.Last; node != null; node = node.Previous)
        {
            StateCue cue = node.Value;
            while (cue.Above.Remove(leaving))
            {
                StateType before = cue.PopState(), after = cue.GetState();
                cue.PopReservedAction();
                if (before == StateType.Running && after == StateType.Suspend) Utils.PCall(cue.state.OnSuspend, cue);
                if (before == StateType.Suspend && after == StateType.Running) Utils.PCall(cue.state.OnResume, cue);
            }
        }
    }

    /// <summary>States pushed in one frame run one after the other: the first pushed ends on top.</summary>
    bool EnterPending()
    {
        if (_newSceneStack.Count == 0) return false;
        using var walk = new SLockStack(m_lock);
        using var entering = new NSLockStack(m_lock);
        while (_newSceneStack.Last is { } node)
        {
            if (node.Value.GetReservedAction() == ReservedAction.Terminate) TerminateBelow(node.Value);
            else AskBelow(node.Value);
            _newSceneStack.Remove(node);
            _stateStack.AddLast(node);
        }
        return true;
    }

    void TerminateBelow(StateCue entering)
    {
        while (_stateStack.Last is { } top)
        {
            StateCue cue = top.Value;
            if (cue.IsEntered) Leave(cue);
            Delete(cue);
            _stateStack.RemoveLast();
            // What the removed state asked of those below holds on until the new one leaves.
            foreach (StateCue below in _stateStack)
            {
                for (int i = 0; i < below.Above.Count; i++)
                {
                    if (below.Above[i] == cue) below.Above[i] = entering;
                }
            }
            if (!entering.IsActionRecursive() || cue.IsStopActionRecursive()) return;
        }
    }

    void AskBelow(StateCue entering)
    {
        uint word = entering._GetReservedAction_Internal();
        StateType wanted = _ActionToState((ReservedAction)word);
        for (var node = _stateStack.Last; node != null; node = node.Previous)
        {
            StateCue cue = node.Value;
            if (cue.GetState() == StateType.New) continue;
            if (cue.PushReservedAction(word)) cue.Above.Add(entering);
            StateType now = cue.GetState();
            bool changes = now is StateType.Running or StateType.Suspend && now != wanted;
            if (changes) Utils.PCall(wanted == StateType.Suspend ? cue.state.OnSuspend : cue.state.OnResume, cue);
            cue.PushState(changes ? wanted : now);
            if (!entering.IsActionRecursive() || cue.IsStopActionRecursive()) return;
        }
    }

    /// <summary>False when the top state has only just been entered: nothing is ticked in that frame.</summary>
    bool PreTickTop(float dt)
    {
        StateCue top = _stateStack.Last!.Value;
        top.SetReservedAction((top._GetReservedAction_Internal() & StateCue.FlagMask) | (uint)ReservedAction.TickAndRender);
        switch (top.GetState())
        {
            case StateType.New:
                Enter(top);
                return false;
            case StateType.TransIn when Step(top, dt):
                top.SetState(StateType.Running);
                break;
            case StateType.TransOut when TransitOut(top, dt):
                LeaveTop();
                break;
        }
        return true;
    }

    void Enter(StateCue cue)
    {
        _entering = cue;
        Utils.PCall(cue.state.OnEnter, cue);
        _entering = null;
        // Also after a failure: to enter again in each frame would open the same things over and over.
        cue.SetState(StateType.TransIn);
    }

    void Tick(float dt)
    {
        for (var node = _stateStack.First; node != null; node = node.Next)
        {
            StateCue cue = node.Value;
            bool ticks = cue.GetReservedAction() is ReservedAction.OnlyTick or ReservedAction.TickAndRender;
            if (ticks && cue.GetState() == StateType.Running && !Step(cue, dt)) cue.SetState(StateType.TransOut);
        }
    }

    /// <summary>Counts the walks through the two stacks, so that callbacks do not change what is being walked.</summary>
    public class StackLock
    {
        public int lockStack, lockNewStack;

        public bool locked() => lockStack != 0;
        public bool newLocked() => lockNewStack != 0;
    }

    public readonly struct SLockStack : IDisposable
    {
        readonly StackLock _lock;

        public SLockStack(StackLock stackLock) => (_lock = stackLock).lockStack++;

        public void Dispose() => _lock.lockStack--;
    }

    public readonly struct NSLockStack : IDisposable
    {
        readonly StackLock _lock;

        public NSLockStack(StackLock stackLock) => (_lock = stackLock).lockNewStack++;

        public void Dispose() => _lock.lockNewStack--;
    }
}
