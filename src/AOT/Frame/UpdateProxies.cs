using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

/// <summary>Where the game's code gets its turn in each frame. The engine's project table gives the components their places in it, by name.</summary>
public static class UpdateProxies
{
    /// <summary>From now on the first action that is registered makes the component that runs it.</summary>
    public static void Install()
    {
        EngineUtils.SetGlobalPreUpdateRegister(PreUpdateProxy.GetRegs());
        EngineUtils.SetGlobalUpdateRegister(UpdateProxy.GetRegs());
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        EngineUtils.SetGlobalFixedUpdateRegister(FixedUpdateProxy.GetRegs());
    }
}

[RunInEditMode]
public sealed class PreUpdateProxy : UpdateProxyBase<PreUpdateProxy>
{
    protected override bool Install(Func<Action, int, bool>[]? pair) => EngineUtils.SetGlobalPreUpdateRegister(pair);
    void Update() => Run(BehaviourCallType.Update);
}

[RunInEditMode]
public sealed class UpdateProxy : UpdateProxyBase<UpdateProxy>
{
    protected override bool Install(Func<Action, int, bool>[]? pair) => EngineUtils.SetGlobalUpdateRegister(pair);
    void Update() => Run(BehaviourCallType.Update);
}

[RunInEditMode]
public sealed class LateUpdateProxy : UpdateProxyBase<LateUpdateProxy>
{
    protected override bool Install(Func<Action, int, bool>[]? pair) => EngineUtils.SetGlobalLateUpdateRegister(pair);
    void LateUpdate() => Run(BehaviourCallType.LateUpdate);
}

[RunInEditMode]
public sealed class FixedUpdateProxy : UpdateProxyBase<FixedUpdateProxy>
{
    protected override bool Install(Func<Action, int, bool>[]? pair) => EngineUtils.SetGlobalFixedUpdateRegister(pair);
    void FixedUpdate() => Run(BehaviourCallType.FixedUpdate);
}
