using System;
using System.Collections.Generic;

namespace Morvek.GameManager;

/// <summary>A stack of states; the top one is the current one. States join and leave it in <see cref="_Update_Internal"/> only.</summary>
public abstract partial class IGameScene(int id)
{
    readonly LinkedList<StateCue> m_stateStack = [], m_newSceneStack = [];
    protected readonly StackLock m_lock = new();
    readonly LinkedList<IGameState> m_dynamicStateContainer = [];
    StateCue? m_entering;
    bool m_isExited;
    int m_Id = id;

    public virtual bool OnProcessTransition() => true;
    public virtual void OnEnterScene() { }
    public virtual void OnExitScene() { }
    public virtual void OnBeginRender() { }
    public virtual void OnEndRender() { }
    public virtual void OnUpdate(float deltaTime) { }

    /// <summary>Scenes that know their states by number override this.</summary>
    protected virtual bool PushState(uint SceneTypeID, object? arg, ReservedAction InReserved) => false;

    public virtual void DeleteState(IGameState state) => m_dynamicStateContainer.Remove(state);

    /// <summary>The state joins the stack with the next update. False while states are being entered.</summary>
    public bool PushState(IGameState? state, object? arg, ReservedAction inReserved, bool isDynamicState)
    {
        if (state == null || m_lock.newLocked()) return false;
        var cue = new StateCue(state, arg, inReserved, isDynamicState);
        if ((m_newSceneStack.Last ?? m_stateStack.Last)?.Value is { } before)
        {
            before.SetNextState(state);
            cue.SetPrevState(before.state);
        }
        m_newSceneStack.AddLast(cue);
        if (isDynamicState) m_dynamicStateContainer.AddLast(state);
        return true;
    }

    public void PushState<T>(T SceneTypeID, object? arg, ReservedAction InReserved) where T : IConvertible =>
        PushState(SceneTypeID.ToUInt32(null), arg, InReserved);

    /// <summary>What becomes of the present state, the reserved action says.</summary>
    public void ChangeToState<T>(T SceneTypeID, object? arg, ReservedAction InReserved) where T : IConvertible =>
        PushState(SceneTypeID.ToUInt32(null), arg, InReserved);

    /// <summary>
    /// The caller begins to leave, if it is the current state, has been entered and does not leave already. Without a caller the topmost
    /// state that can leave does.
    /// </summary>
    public bool PopState(IGameState? caller)
    {
        for (var node = m_stateStack.Last; node != null; node = node.Previous)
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
        if (m_stateStack.Count == 0) return false;
        for (var node = m_stateStack.First; node != null; node = node.Next)
        {
            if (node.Next is { } above) node.Value.SetNextState(above.Value.state);
            StateType state = node.Value.GetState();
            bool isUnused = state == StateType.New && !IsBeingEntered(node.Value);
            if (state != StateType.TransOut) node.Value.SetState(isUnused ? StateType.Exited : StateType.TransOut);
        }
        return true;
    }

    /// <summary>A state that ends itself or all while it is being entered has to be left like any other.</summary>
    bool IsBeingEntered(StateCue cue) => cue == m_entering && cue.GetState() == StateType.New;

    public IGameState? GetCurrentState() => GetCurrentStateCue()?.state;
    public StateCue? GetCurrentStateCue() => m_stateStack.Last?.Value;

    public T? GetState<T>() where T : class => GetState(out T? state) ? state : null;

    /// <summary>The topmost state of that kind.</summary>
    public bool GetState<T>(out T? scene) where T : class
    {
        for (var node = m_stateStack.Last; node != null; node = node.Previous)
        {
            if ((scene = node.Value.state as T) != null) return true;
        }
        scene = null;
        return false;
    }

    public bool WantExit() => m_isExited;
    public int GetId() => m_Id;

    public static StateType _ActionToState(ReservedAction action) => ((uint)action & ~StateCue.FlagMask & ~2u) == 0 ? StateType.Suspend : StateType.Running;
}
