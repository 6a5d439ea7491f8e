/*
 * Turns the spawn and despawn calls on its object into two events that other code can subscribe
 * to. Each event stays null until its first listener is added, and destroying the component clears
 * and drops both. Listeners are told through Utils.PCall, with the game object as the argument.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using ZUVovadar;

/// <summary>Tells listeners when its object leaves its pool and when it goes back.</summary>
public class SpawnPoolCallback : Behaviour, ISpawnable
{
    public EngineEvent_GameObject? onSpawned, onDespawned;

    public void OnSpawned_AddListener(Action<GameObject?>? listener) => Add(ref onSpawned, listener);
    public void OnDespawned_AddListener(Action<GameObject?>? listener) => Add(ref onDespawned, listener);
    public void OnSpawned_RemoveListener(Action<GameObject?> listener) => onSpawned?.RemoveListener(listener);
    public void OnDespawned_RemoveListener(Action<GameObject?> listener) => onDespawned?.RemoveListener(listener);

    public void RemoveAllListeners()
    {
        onSpawned?.RemoveAllListeners();
        onDespawned?.RemoveAllListeners();
    }

    public virtual void OnSpawned() => Tell(onSpawned);
    public virtual void OnDespawned() => Tell(onDespawned);

    void OnDestroy()
    {
        RemoveAllListeners();
        (onSpawned, onDespawned) = (null, null);
    }

    /// <summary>
    /// The field comes in by ref so that the first listener can create the event in place; a null
    /// listener creates nothing.
    /// </summary>
    static void Add(ref EngineEvent_GameObject? told, Action<GameObject?>? listener)
    {
        if (listener != null) (told ??= new EngineEvent_GameObject()).AddListener(listener);
    }

    void Tell(EngineEvent_GameObject? told)
    {
        if (told != null) Utils.PCall(told.Invoke, gameObject);
    }
}
