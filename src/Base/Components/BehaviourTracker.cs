using System;
using Engine;

namespace Morvek.Base;

/// <summary>Calls back when its object wakes and when it is destroyed.</summary>
public sealed class BehaviourTracker : Behaviour
{
    [NotStored] public Action? onAwake, onDestroy;

    void Awake() => Tell(onAwake);
    void OnDestroy() => Tell(onDestroy);

    static void Tell(Action? listeners)
    {
        foreach (Action listener in Delegate.EnumerateInvocationList(listeners)) Utils.PCall(listener);
    }
}
