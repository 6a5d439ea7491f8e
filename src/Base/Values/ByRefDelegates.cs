/*
 * Delegate types through which a callee can overwrite the caller's variables; lambdas must spell
 * out ref, and arguments must be assigned before the call.
 */
namespace Morvek.Base;

// Functions whose arguments pass by reference.

public delegate void Action_ByRef<T>(ref T arg);
public delegate void Action_ByRef<T1, T2>(ref T1 arg1, ref T2 arg2);
public delegate TResult Func_ByRef<T, out TResult>(ref T arg);
public delegate TResult Func_ByRef<T1, T2, out TResult>(ref T1 arg1, ref T2 arg2);
public delegate TResult Func_ByRef<T1, T2, T3, T4, T5, T6, out TResult>(ref T1 arg1, ref T2 arg2, ref T3 arg3, ref T4 arg4, ref T5 arg5, ref T6 arg6);
