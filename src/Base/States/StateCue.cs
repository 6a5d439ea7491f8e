using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.GameManager;

/// <summary>
/// A state on the stack. States above it push what they ask of it and take that back when they leave, so both histories are stacks.
/// </summary>
public class StateCue
{
    public const uint UserDataSize = 256;
    public const uint FlagMask = 0xFFFF0000;
    public const uint RecursiveFlag = 0x80000000;
    public const uint StopRecursiveFlag = 0x40000000;

    readonly List<uint> m_reservedActionStack = [(uint)ReservedAction.TickAndRender];
    readonly List<StateType> m_stateStack = [StateType.New];
    readonly IGameState m_state;
    readonly bool m_isDynamicState, m_stopRecursive;
    readonly object? m_stateEnterArg;
    IGameState? m_prevGameState, m_nextGameState;
    readonly string? m_debugStack;

    /// <summary>The states above that ask something of this one, lowest first.</summary>
    internal readonly List<StateCue> Above = [];

    public StateCue(IGameState state, object? arg, ReservedAction inReserved, bool isDynamicState)
    {
        (m_state, m_stateEnterArg, m_isDynamicState) = (state, arg, isDynamicState);
        m_stopRecursive = ((uint)inReserved & StopRecursiveFlag) != 0;
        SetReservedAction((uint)inReserved & ~StopRecursiveFlag);
        if (UDebug.showCallStackEnabled) m_debugStack = UDebug.GetCallStack(2);
    }

    public IGameState state => m_state;
    public bool isDynamicState => m_isDynamicState;
    public object? stateEnterArg => m_stateEnterArg;
    public IGameState? prevState => m_prevGameState;
    public IGameState? nextState => m_nextGameState;

    /// <summary>Whether the state has to be left: one that never came to the top does not.</summary>
    internal bool IsEntered => GetState() is not (StateType.New or StateType.Exited);

    bool IsAlive => GetState() <= StateType.Suspend;

    public void SetPrevState(IGameState? state) => m_prevGameState = state;
    public void SetNextState(IGameState? state) => m_nextGameState = state;

    public StateType GetState() => m_stateStack[^1];

    /// <summary>A state on its way out can only become <see cref="StateType.Exited"/>. Always false.</summary>
    public bool SetState(StateType s)
    {
        if (s == StateType.Exited || IsAlive) m_stateStack[^1] = s;
        return false;
    }

    public bool PushState(StateType s)
    {
        if (s != StateType.Exited && !IsAlive) return false;
        m_stateStack.Add(s);
        return true;
    }

    public StateType PopState()
    {
        StateType now = GetState();
        if (IsAlive && m_stateStack.Count > 1) m_stateStack.RemoveAt(m_stateStack.Count - 1);
        return now;
    }

    public bool SetReservedAction(uint word)
    {
        if (!IsAlive) return false;
        m_reservedActionStack[^1] = word;
        return true;
    }

    public bool PushReservedAction(uint word)
    {
        if (!IsAlive) return false;
        m_reservedActionStack.Add(word);
        return true;
    }

    public ReservedAction PopReservedAction()
    {
        ReservedAction now = GetReservedAction();
        if (m_reservedActionStack.Count > 1) m_reservedActionStack.RemoveAt(m_reservedActionStack.Count - 1);
        return now;
    }

    public ReservedAction GetReservedAction() => (ReservedAction)(_GetReservedAction_Internal() & ~FlagMask);
    public uint _GetReservedAction_Internal() => m_reservedActionStack[^1];
    public bool IsActionRecursive() => (_GetReservedAction_Internal() & RecursiveFlag) != 0;
    public bool IsStopActionRecursive() => m_stopRecursive;
}
