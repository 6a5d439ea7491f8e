using System;

namespace Morvek.Core;

/// <summary>The engine callback that is running.</summary>
public enum BehaviourCallType
{
    None = 0,
    Awake = 1,
    Start = 4,
    FixedUpdate = 5,
    FirstTrigger = 12,
    LastTrigger = 18,
    FirstCollision = 20,
    LastCollision = 26,
    Update = 28,
    ApplicationPause = 30,
    LateUpdate = 33,
    ApplicationQuit = 34,
    Destroy = 35,
}

/// <summary>Names the engine callback that runs, until it is disposed.</summary>
public readonly struct BehaviourCallTypeGuard : IDisposable
{
    readonly BehaviourCallType _oldBehaviourCallType;

    public BehaviourCallTypeGuard(BehaviourCallType type) =>
        (_oldBehaviourCallType, GlobalStatus.curBehaviourCallType) = (GlobalStatus.curBehaviourCallType, type);

    public void Dispose() => GlobalStatus.curBehaviourCallType = _oldBehaviourCallType;
}
