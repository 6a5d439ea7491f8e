using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>Base of the states in which a whole model is shown.</summary>
public abstract class MaterialState(StateId id) : FSMState<uint>((uint)id)
{
    protected CtrCmd? m_cmd;
    protected BaseMaterialFSM? m_fsm;

    public override string ToString() => ((StateId)m_id).ToString();

    /// <summary>Applies the state to the model's materials, after these have changed.</summary>
    public virtual void Commit() { }
    public virtual bool IsTransAble(StateId dest) => true;

    /// <summary>Called when the current state is requested again.</summary>
    public void OnRefresh(CtrCmd? command)
    {
        SetCommand(command);
        OnRefresh();
    }

    public virtual void OnRefresh() { }

    protected virtual bool OnEnable() => true;
    protected virtual void OnDisable() { }
    /// <summary>Gives the next state, or this one.</summary>
    protected virtual StateId OnCheckTransition(float dt) => (StateId)m_id;

    protected override bool OnEnter()
    {
        m_fsm = (BaseMaterialFSM)m_parent!;
        SetCommand(m_fsm.GetEnterParam() as CtrCmd);
        return OnEnable();
    }

    protected override void OnExit()
    {
        OnDisable();
        SetCommand(null);
    }

    protected override uint CheckTransImp(float _dt) => (uint)OnCheckTransition(_dt);

    void SetCommand(CtrCmd? command)
    {
        if (m_cmd == command) return;
        if (m_cmd is { isPooled: true }) SimplePool<CtrCmd>.sharedInstance.Free(ref m_cmd);
        m_cmd = command;
    }
}

/// <summary>Base of states that change to another one after some time.</summary>
public abstract class MaterialTransitionState(StateId id, StateId destState) : MaterialState(id)
{
    StateId _destState = destState;
    /// <summary>What followed when the model had no user yet.</summary>
    StateId? _firstDestState;
    /// <summary>Seconds left.</summary>
    protected float m_transTime;

    protected virtual float GetTransitionTime() => 0;

    /// <summary>Sets the state that follows. With None, this one stays.</summary>
    public void SetDestState(StateId id) => _destState = id;
    public void ResetTransitionTimer() => m_transTime = GetTransitionTime();

    /// <summary>Changes to the next state at once.</summary>
    public void FinishTransition()
    {
        m_transTime = 0;
        if (m_fsm == null || m_fsm.IsUpdating()) return;
        m_fsm.Update(0);
        m_fsm.FinishTransition();
    }

    /// <summary>Also called when a pooled model goes back.</summary>
    protected override bool OnInit(object? param)
    {
        _destState = _firstDestState ??= _destState;
        return base.OnInit(param);
    }

    protected override bool OnEnter()
    {
        bool isEntered = base.OnEnter();
        ResetTransitionTimer();
        return isEntered;
    }

    protected override StateId OnCheckTransition(float dt)
    {
        if (m_transTime <= 0 && _destState != StateId.None) return _destState;
        m_transTime -= dt;
        return (StateId)m_id;
    }
}
