using System;
using System.Collections;

namespace Engine;

/// <summary>A component that can be switched off; base of the game's own components.</summary>
public abstract partial class Behaviour : Component
{
    public bool enabled { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public bool isActiveAndEnabled => throw new NotImplementedException();

    public Routine? StartRoutine(IEnumerator steps) => throw new NotImplementedException();
    public Routine? StartRoutine(string method, object? value = null) => throw new NotImplementedException();
    public void StopRoutine(Routine? routine) => throw new NotImplementedException();
    public void StopRoutine(IEnumerator steps) => throw new NotImplementedException();
    public void StopRoutine(string method) => throw new NotImplementedException();
    public void StopAllRoutines() => throw new NotImplementedException();

    public void InvokeRepeating(string method, float first, float every) => throw new NotImplementedException();
    public bool IsInvoking(string? method = null) => throw new NotImplementedException();
    public void CancelInvoke(string? method = null) => throw new NotImplementedException();
}
