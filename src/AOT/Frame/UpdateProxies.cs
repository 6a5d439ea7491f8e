using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

// The engine's project table gives these their places in the frame, by name.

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

/// <summary>Nobody installs its pair beforehand: registrations succeed once it has been made.</summary>
[RunInEditMode]
public sealed class FixedUpdateProxy : UpdateProxyBase<FixedUpdateProxy>
{
    protected override bool Install(Func<Action, int, bool>[]? pair) => EngineUtils.SetGlobalFixedUpdateRegister(pair);
    void FixedUpdate() => Run(BehaviourCallType.FixedUpdate);
}
