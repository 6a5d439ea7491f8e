using System;

namespace Morvek.Core;

/// <summary>Names the engine callback that runs, until it is disposed.</summary>
public readonly struct BehaviourCallTypeGuard : IDisposable
{
    readonly BehaviourCallType oldBehaviourCallType;

    public BehaviourCallTypeGuard(BehaviourCallType type) => (oldBehaviourCallType, GlobalStatus.curBehaviourCallType) = (GlobalStatus.curBehaviourCallType, type);

    public void Dispose() => GlobalStatus.curBehaviourCallType = oldBehaviourCallType;
}
