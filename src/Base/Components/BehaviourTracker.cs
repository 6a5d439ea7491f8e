using System;
using Engine;

namespace Morvek.Base;

/// <summary>Tells somebody else when this object wakes and goes.</summary>
public sealed class BehaviourTracker : Behaviour
{
    [NotStored] public Action? onAwake, onDestroy;

    void Awake() => CallbackGuard.Quietly(onAwake);
    void OnDestroy() => CallbackGuard.Quietly(onDestroy);
}
