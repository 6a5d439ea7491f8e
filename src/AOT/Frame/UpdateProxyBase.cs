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
    static readonly Func<Action, int, bool>[] _RegFunc = [Register, Unregister];

    UpdateCallbackGroup? m_group = new();

    /// <summary>The pair to install into the register that this proxy serves.</summary>
    public static Func<Action, int, bool>[] GetRegs() => _RegFunc;

    public static bool Register(Action action, int orderId)
    {
        T? proxy = sharedInstance;
        if (proxy == null || proxy.m_group == null) return false;
        proxy.m_group.Register(action, orderId);
        if (proxy.m_group.Count == 1) proxy.enabled = true;
        return true;
    }

    public static bool Unregister(Action action, int orderId)
    {
        if (!valid || sharedInstance!.m_group is not { } group) return false;
        bool isFound = group.Unregister(action, orderId);
        if (group.Count == 0) sharedInstance.enabled = false;
        return isFound;
    }

    protected abstract bool Install(Func<Action, int, bool>[]? pair);

    protected override void OnInitialize()
    {
        ULogFile.Shared.instance.Log($"{typeof(T).Name}.OnInitialize");
        Install(_RegFunc);
        enabled = false;
    }

    protected override void OnUninitialize()
    {
        ULogFile.Shared.instance.Log($"{typeof(T).Name}.OnUninitialize");
        m_group = null;
        Install(null);
    }

    protected void Run(BehaviourCallType type)
    {
        if (m_group == null) return;
        using var kind = new BehaviourCallTypeGuard(type);
        using var place = new FunctionCallStackScope(0);
        if (m_group.Update() == 0) enabled = false;
    }
}
