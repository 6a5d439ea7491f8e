using System;
using Engine;

namespace Morvek.Base;

/// <summary>Tells somebody else when this object wakes and goes. Their failures are theirs, and are not reported.</summary>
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
