/*
 * Forwards a machine's calls to hooks that states override: TryTrans when a switch is asked for,
 * Exit and Enter when it is performed, Update and CheckTrans while the state is current.
 */
using System;

namespace Morvek.Base;

/// <summary>A state of an <see cref="FSM{ID}"/>.</summary>
public class FSMState<ID>(ID _id) : IDisposable where ID : struct
{
    protected ID m_id = _id;
    protected FSM<ID>? m_parent;

    public ID id => m_id;
    public FSM<ID>? parent { set => m_parent = value; }

    public void Dispose() { }

    public ID GetId() => m_id;
    public FSM<ID>? GetParent() => m_parent;

    public bool TryTrans() => OnTryTrans();
    public bool Enter() => OnEnter();
    public void Exit() => OnExit();
    /// <summary>
    /// FSM hides this method, so a nested machine has to be called as FSM to do its switches.
    /// </summary>
    public void Update(float _dt) => OnUpdate(_dt);
    public bool Init(object? param) => OnInit(param);
    public void Destroy() => OnDestroy();
    public ID CheckTrans(float _dt) => CheckTransImp(_dt);

    /// <summary>False refuses to be entered.</summary>
    protected virtual bool OnTryTrans() => true;
    /// <summary>
    /// On false the state still becomes current, but gets no notification and no update straight
    /// after entering.
    /// </summary>
    protected virtual bool OnEnter() => true;
    protected virtual void OnExit() { }
    protected virtual bool OnUpdate(float _dt) => true;
    protected virtual bool OnInit(object? param) => true;
    protected virtual void OnDestroy() { }

    /// <summary>The state to go to; its own id stays.</summary>
    protected virtual ID CheckTransImp(float _dt) => m_id;
}
