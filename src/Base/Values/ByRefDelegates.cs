namespace Morvek.Base;

// Functions whose arguments pass by reference.

public delegate void Action_ByRef<T>(ref T arg);
public delegate void Action_ByRef<T1, T2>(ref T1 arg1, ref T2 arg2);
public delegate TResult Func_ByRef<T, out TResult>(ref T arg);
