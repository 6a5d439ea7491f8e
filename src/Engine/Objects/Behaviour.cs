using System;
using System.Collections;
using System.Collections.Generic;

namespace Engine;

/// <summary>A component that can be switched off; base of the game's own components.</summary>
public abstract class Behaviour : Component
{
    List<Routine>? _routines;

    public bool enabled { get => IsSwitchedOn; set => IsSwitchedOn = value; }
    public bool isActiveAndEnabled => IsSwitchedOn && !IsDestroyed && gameObject.activeInHierarchy;

    /// <summary>Runs the first step inside the call. Null on an inactive object.</summary>
    public Routine? StartRoutine(IEnumerator steps) => StartRoutine(steps, null);

    /// <summary>Starts the routine that the component's method of that name returns.</summary>
    public Routine? StartRoutine(string method, object? value = null) =>
        CallByName(method, value) is IEnumerator steps ? StartRoutine(steps, method) : null;

    public void StopRoutine(Routine? routine)
    {
        if (routine != null && _routines?.Contains(routine) == true) routine.Stop();
    }

    public void StopRoutine(IEnumerator steps) => Stop(routine => routine.Steps == steps);

    public void StopRoutine(string method) => Stop(routine => routine.Method == method);

    public void StopAllRoutines() => Stop(static _ => true);

    /// <summary>Calls the method by real time, at most once per frame and never inside this call, until the component dies.</summary>
    public void InvokeRepeating(string method, float first, float every) => RepeatingCalls.Add(this, method, first, every);

    /// <summary>Any method when none is named.</summary>
    public bool IsInvoking(string? method = null) => RepeatingCalls.Has(this, method);

    public void CancelInvoke(string? method = null) => RepeatingCalls.Cancel(this, method);

    /// <summary>Null when there is no such method, or when it failed; both are logged.</summary>
    internal object? CallByName(string method, object? argument)
    {
        try
        {
            if (Class.FindMessage(method) is { } message) return message.Call(this, argument);
            Debug.LogError($"{this} has no method '{method}' to call.");
        }
        catch (Exception failure)
        {
            Failures.Report(failure, this, method);
        }
        return null;
    }

    internal void Remember(Routine routine) => (_routines ??= []).Add(routine);

    internal void Forget(Routine routine) => _routines?.Remove(routine);

    Routine? StartRoutine(IEnumerator? steps, string? method)
    {
        if (steps == null) return null;
        if (this && gameObject.activeInHierarchy) return Routines.Start(this, steps, method);
        Debug.LogWarning($"{this}: a routine was not started, because the object is inactive.");
        return null;
    }

    /// <summary>The clean-up of a stopped routine may start and stop others.</summary>
    void Stop(Predicate<Routine> which)
    {
        if (_routines is not { Count: > 0 }) return;
        foreach (var routine in _routines.FindAll(which)) routine.Stop();
    }
}
