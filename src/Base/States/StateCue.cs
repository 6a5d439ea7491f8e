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

    readonly List<uint> _reservedActionStack = [(uint)ReservedAction.TickAndRender];
    readonly List<StateType> _stateStack = [StateType.New];
    readonly IGameState _state;
    readonly bool _isDynamicState, _stopRecursive;
    readonly object? _stateEnterArg;
    IGameState? _prevGameState, _nextGameState;
    /// <summary>Where the state was pushed, for whoever looks at it in a debugger.</summary>
    readonly string? _debugStack;

    /// <summary>The states above that ask something of this one, lowest first.</summary>
    internal readonly List<StateCue> Above = [];

    public StateCue(IGameState state, object? arg, ReservedAction inReserved, bool isDynamicState)
    {
        (_state, _stateEnterArg, _isDynamicState) = (state, arg, isDynamicState);
        _stopRecursive = ((uint)inReserved & StopRecursiveFlag) != 0;
        SetReservedAction((uint)inReserved & ~StopRecursiveFlag);
        if (UDebug.showCallStackEnabled) _debugStack = UDebug.GetCallStack(2);
    }

    public IGameState state => _state;
    public bool isDynamicState => _isDynamicState;
    public object? stateEnterArg => _stateEnterArg;
    public IGameState? prevState => _prevGameState;
    public IGameState? nextState => _nextGameState;

    /// <summary>Whether the state has to be left: one that never came to the top does not.</summary>
    internal bool IsEntered => GetState() is not (StateType.New or StateType.Exited);

    bool IsAlive => GetState() <= StateType.Suspend;

    public void SetPrevState(IGameState? state) => _prevGameState = state;
    public void SetNextState(IGameState? state) => _nextGameState = state;

    public StateType GetState() => _stateStack[^1];

    /// <summary>A state on its way out can only become <see cref="StateType.Exited"/>. Always false.</summary>
    public bool SetState(StateType s)
    {
        if (s == StateType.Exited || IsAlive) _stateStack[^1] = s;
        return false;
    }

    public bool PushState(StateType s)
    {
        if (s != StateType.Exited && !IsAlive) return false;
        _stateStack.Add(s);
        return true;
    }

    public StateType PopState()
    {
        StateType now = GetState();
        if (IsAlive && _stateStack.Count > 1) _stateStack.RemoveAt(_stateStack.Count - 1);
        return now;
    }

    public bool SetReservedAction(uint word)
    {
        if (!IsAlive) return false;
        _reservedActionStack[^1] = word;
        return true;
    }

    public bool PushReservedAction(uint word)
    {
        if (!IsAlive) return false;
        _reservedActionStack.Add(word);
        return true;
    }

    public ReservedAction PopReservedAction()
    {
        ReservedAction now = GetReservedAction();
        if (_reservedActionStack.Count > 1) _reservedActionStack.RemoveAt(_reservedActionStack.Count - 1);
        return now;
    }

    public ReservedAction GetReservedAction() => (ReservedAction)(_GetReservedAction_Internal() & ~FlagMask);
    public uint _GetReservedAction_Internal() => _reservedActionStack[^1];
    public bool IsActionRecursive() => (_GetReservedAction_Internal() & RecursiveFlag) != 0;
    public bool IsStopActionRecursive() => _stopRecursive;
}
