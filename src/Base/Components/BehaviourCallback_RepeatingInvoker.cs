using System;
using Engine;

namespace Morvek.Base;

public class BehaviourCallback_RepeatingInvoker : Behaviour
{
    /// <summary>Seconds to the first call, and from one to the next.</summary>
    public float time, repeatRate = 1;
    public bool startOnAwake;
    /// <summary>What it is there for.</summary>
    public string description = "";
    [NotStored] public BetterEvent<GameObject> onInvoke;

    public void StartInvoke()
    {
        CancelInvoke(nameof(Invoke));
        (time, repeatRate) = (Math.Max(0, time), Math.Max(0.0001f, repeatRate));
        InvokeRepeating(nameof(Invoke), time, repeatRate);
    }

    public bool IsInvoking() => IsInvoking(nameof(Invoke));

    /// <summary>False when nothing was running.</summary>
    public bool StopInvoke()
    {
        bool wasRunning = IsInvoking();
        if (wasRunning) CancelInvoke(nameof(Invoke));
        return wasRunning;
    }

    public void Invoke() => onInvoke.Invoke(gameObject);

    void Awake()
    {
        if (startOnAwake) StartInvoke();
    }
}
