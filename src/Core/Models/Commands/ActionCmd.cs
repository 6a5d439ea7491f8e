/*
 * Lets commands and their runs be used again without the state of an earlier use. The static
 * constructors tell SimplePool how to make, prepare and clean each kind of object. A run starts in
 * Begin as New, and End calls its last handler, then gives the return value and the environment
 * table back to their pools.
 */
using Morvek.Base;

namespace Morvek.Core;

/// <summary>An action with the time at which it starts and the longest time that it may take.</summary>
public sealed class ActionCmd : DataPayload
{
    public int m_id;
    public float m_startTime, m_period, m_overTime = float.MaxValue;
    public int m_context = -1;

    static ActionCmd()
    {
        SimplePool<ActionCmd>.CreateInstance = static () => new ActionCmd();
        // Field initialisers run only when an object is made, so a reused command gets the same
        // defaults here.
        SimplePool<ActionCmd>.CtorFunc = static command =>
            (command.m_id, command.m_startTime, command.m_period, command.m_overTime, command.m_context) = (0, 0, 0, float.MaxValue, -1);
        SimplePool<ActionCmd>.DtorFunc = static command =>
        {
            command.m_context = 0;
            command.Reset();
        };
    }
}

/// <summary>
/// Invalid stands as the previous state of a run that has had none; New is 0, the default of
/// m_state.
/// </summary>
public enum ActionCmdState { Invalid = -1, New = 0, Running = 1, Finished = 2, TimeOver = 3, Killed = 4, Continue = 5 }

/// <summary>One run of an <see cref="ActionCmd"/>; its runner moves it from state to state.</summary>
public sealed class ActionCmdInstance : IRefable
{
    public ActionCmd? m_cmd;
    public float m_runningTime, m_localTime;
    public bool m_stateJustChanged;
    public ActionCmdState m_preState = ActionCmdState.Invalid, m_state;
    public DataTableEx? m_env;
    public ID64 m_instId;
    public Dataset.Value? m_returnVal;
    public ActionClosure<ActionCmdInstance> onActive, onStart, onFinish, onTimeOver, onDestory;

    static ActionCmdInstance()
    {
        SimplePool<ActionCmdInstance>.CreateInstance = static () => new ActionCmdInstance();
        SimplePool<ActionCmdInstance>.CtorFunc = static instance => instance.Begin();
        SimplePool<ActionCmdInstance>.DtorFunc = static instance => instance.End();
        SimplePool<DataTableEx>.CreateInstance = static () => new DataTableEx();
        SimplePool<DataTableEx>.CtorFunc = SimplePool<DataTableEx>.DtorFunc = static table => table.Clear();
    }

    public ID64 GetRefID() => m_instId;

    void Begin()
    {
        (m_preState, m_state, m_stateJustChanged) = (ActionCmdState.Invalid, ActionCmdState.New, false);
        Clear();
    }

    void End()
    {
        // The handler goes first, as it can still read the command, table, return value and id
        // that the steps below drop.
        if (onDestory) Utils.PCall(onDestory.Invoke, this);
        SimplePool<Dataset.Value>.sharedInstance.Free(ref m_returnVal);
        // Handlers left here would be called for the next run of this object.
        onActive = onStart = onFinish = onTimeOver = onDestory = default;
        Clear();
    }

    void Clear()
    {
        (m_cmd, m_runningTime, m_localTime, m_instId) = (null, 0, 0, ID64.Zero);
        SimplePool<DataTableEx>.sharedInstance.Free(ref m_env);
    }
}
