/*
 * Called after a state's exit, and after an entry that succeeded.
 */
namespace Morvek.Base;

public interface IFSMNotify<ID> where ID : struct
{
    void NotifyStateEnter(FSMState<ID> state);
    void NotifyStateExit(FSMState<ID> state);
}
