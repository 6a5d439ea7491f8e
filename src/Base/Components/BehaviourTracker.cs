using System;
using Engine;

namespace Morvek.Base;

/// <summary>Calls back when its object wakes and when it is destroyed. Exceptions in the callbacks are swallowed.</summary>
public sealed class BehaviourTracker : Behaviour
{
    [NotStored] public Action? onAwake, onDestroy;

    void Awake() => Tell(onAwake);
    void OnDestroy() => Tell(onDestroy);

    static void Tell(Action? listener)
    {
        try
        {
            listener?.Invoke();
        }
        catch (Exception)
        {
        }
    }
}
