using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>A machine with one current state; a machine is a state itself. One switch is done per update.</summary>
public class FSM<ID>(ID _id, int capacity) : FSMState<ID>(_id) where ID : struct
{
    public const int DefaultCapacity = 4;

    public delegate int IDComparerImp(ID left, ID right);
    public delegate int IDGetHashCode(ID id);

    public static IDComparerImp IDComparer { get; set; } = Comparer<ID>.Default.Compare;
    public static IDGetHashCode IDHashCode { get; set; } = static id => id.GetHashCode();

    protected FSMState<ID>? m_lastState, m_currentState, m_defaultState, m_goalState;
    protected bool m_updating;
    protected object? m_goalStateParam, m_userData;
    protected IFSMNotify<ID>? m_notify;
    /// <summary>In the order of their ids; null once the machine was destroyed.</summary>
    List<FSMState<ID>>? _states = new(capacity < 1 ? DefaultCapacity : capacity);
    bool _isSorted, _isLeaving;
    int _switches;

    public static int CompareID(ID left, ID right) => IDComparer(left, right);

    public FSMState<ID>? GetDefaultState() => m_defaultState;
    public FSMState<ID>? GetGoalState() => m_goalState;
    public bool IsUpdating() => m_updating;

    /// <summary>What came with the transition, while its target is being entered.</summary>
    public object? GetEnterParam() => m_goalStateParam;

    public bool AddState(FSMState<ID> state)
    {
        if (_states == null) return false;
        int place = LowerBound(state.id);
        if (place < _states.Count && CompareID(_states[place].id, state.id) == 0) return false;
        _states.Insert(place, state);
        state.parent = this;
        return true;
    }

    public bool SetDefaultStateId(ID _id)
    {
        if (Find(_id) is not { } state) return false;
        m_defaultState = state;
        return true;
    }

    /// <summary>
    /// The next update performs the switch. One that is still pending is performed first; a state that is being left for it cannot ask for another.
    /// </summary>
    public bool TransTo(ID goalId, object? arg)
    {
        if (_isLeaving) return false;
        if (m_goalState != null) Update(0);
        if (Find(goalId) is not { } state || !state.TryTrans()) return false;
        (m_goalState, m_goalStateParam) = (state, arg);
        return true;
    }

    public new bool Update(float _dt)
    {
        // The state that is being left would be left once more, without end if that asks again.
        if (_isLeaving) return false;
        // A state that is being updated can ask for two switches, and so for another update within this one.
        bool wasUpdating = m_updating;
        m_updating = true;
        try
        {
            if (!OnUpdate(_dt) || _states is not { Count: > 0 }) return false;
            if (m_goalState != null) SwitchToGoal(_dt);
            else if (m_currentState != null) Run(m_currentState, _dt);
            else if (m_defaultState != null) EnterState(m_defaultState, _dt);
            if (m_currentState == null) return true;
            ID next = m_currentState.CheckTrans(_dt);
            if (CompareID(next, m_currentState.id) != 0) TransTo(next, m_goalStateParam);
            return true;
        }
        finally
        {
            m_updating = wasUpdating;
        }
    }

    /// <summary>Performs pending switches, and those that follow from them, as long as each update switches something.</summary>
    public void FinishTransition()
    {
        for (int before = -1; m_goalState != null && before != _switches; Update(0)) before = _switches;
    }

    protected override bool OnInit(object? param)
    {
        if (_states == null) return true;
        // The program may have chosen another order of ids since the states were added.
        if (!_isSorted) _states.Sort(static (a, b) => CompareID(a.id, b.id));
        _isSorted = true;
        foreach (FSMState<ID> state in _states)
        {
            state.parent = this;
            if (!state.Init(param)) return false;
        }
        return true;
    }

    protected override void OnDestroy()
    {
        foreach (FSMState<ID> state in _states ?? []) state.Destroy();
        _states = null;
    }

    void SwitchToGoal(float dt)
    {
        FSMState<ID> goal = m_goalState!;
        if (m_currentState != null) Leave(m_currentState);
        (m_lastState, m_goalState) = (m_currentState, null);
        EnterState(goal, dt);
    }

    void Leave(FSMState<ID> state)
    {
        _isLeaving = true;
        try
        {
            (state as FSM<ID>)?.LeaveInside();
            state.Exit();
            m_notify?.NotifyStateExit(state);
        }
        finally
        {
            _isLeaving = false;
        }
    }

    void EnterState(FSMState<ID> state, float dt)
    {
        m_currentState = state;
        _switches++;
        bool isEntered = state.Enter();
        // If the state has asked for another switch meanwhile, the argument belongs to that one.
        if (m_goalState == null) m_goalStateParam = null;
        // What it calls may have left it already.
        if (isEntered && m_currentState == state) m_notify?.NotifyStateEnter(state);
        if (isEntered && m_currentState == state) Run(state, dt);
    }

    static void Run(FSMState<ID> state, float dt)
    {
        if (state is FSM<ID> machine) machine.Update(dt);
        else state.Update(dt);
    }

    /// <summary>A machine that is left begins with its default state when it is entered again.</summary>
    void LeaveInside()
    {
        if (m_currentState != null) Leave(m_currentState);
        (m_lastState, m_currentState, m_goalState, m_goalStateParam) = (m_currentState, null, null, null);
    }

    FSMState<ID>? Find(ID id)
    {
        if (_states == null) return null;
        int place = LowerBound(id);
        return place < _states.Count && CompareID(_states[place].id, id) == 0 ? _states[place] : null;
    }

    int LowerBound(ID id)
    {
        int low = 0, high = _states!.Count;
        while (low < high)
        {
            int middle = (low + high) / 2;
            if (CompareID(_states[middle].id, id) < 0) low = middle + 1;
            else high = middle;
        }
        return low;
    }
}
