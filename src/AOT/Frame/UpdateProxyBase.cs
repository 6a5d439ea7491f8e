using System;
using Launcher;
using Morvek.Base;
using Morvek.Core;

/// <summary>
/// Stands behind one of the global update registers: runs the registered actions from its engine callback. Made by the first
/// registration; switched off while it has nothing to run.
/// </summary>
public abstract class UpdateProxyBase<T> : BehaviourSingleton<T> where T : UpdateProxyBase<T>
{
    static readonly Func<Action, int, bool>[] s_regFunc = [Register, Unregister];

    UpdateCallbackGroup? _group = new();

    /// <summary>The pair to install into the register that this proxy serves.</summary>
    public static Func<Action, int, bool>[] GetRegs() => s_regFunc;

    public static bool Register(Action action, int orderId)
    {
        T? proxy = sharedInstance;
        if (proxy == null || proxy._group == null) return false;
        proxy._group.Register(action, orderId);
        if (proxy._group.Count == 1) proxy.enabled = true;
        return true;
    }

    public static bool Unregister(Action action, int orderId)
    {
        if (!valid || sharedInstance!._group is not { } group) return false;
        bool isFound = group.Unregister(action, orderId);
        if (group.Count == 0) sharedInstance.enabled = false;
        return isFound;
    }

    protected abstract bool Install(Func<Action, int, bool>[]? pair);

    protected override void OnInitialize()
    {
        ULogFile.Shared.instance.Log($"{typeof(T).Name}.OnInitialize");
        Install(s_regFunc);
        enabled = false;
    }

    protected override void OnUninitialize()
    {
        ULogFile.Shared.instance.Log($"{typeof(T).Name}.OnUninitialize");
        _group = null;
        Install(null);
    }

    protected void Run(BehaviourCallType type)
    {
        if (_group == null) return;
        using var kind = new BehaviourCallTypeGuard(type);
        using var place = new FunctionCallStackScope(0);
        if (_group.Update() == 0) enabled = false;
    }
}
