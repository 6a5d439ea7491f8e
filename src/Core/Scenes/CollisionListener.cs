/*
 * Forwards the engine's trigger and collision messages to six events, so that code on other
 * objects can react to this object's contacts. No event is created here, and a message whose event
 * is null is dropped.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Passes the contacts of its object on to listeners that sit elsewhere.</summary>
public sealed class CollisionListener : Behaviour
{
    /// <summary>
    /// Whoever subscribes first has to assign the event; assigning a new one over it later would
    /// cut off the listeners already added.
    /// </summary>
    public OnTriggerEvent? onTriggerEnter;
    public OnTriggerEvent? onTriggerStay;
    public OnTriggerEvent? onTriggerExit;
    public OnCollisionEvent? onCollisionEnter;
    public OnCollisionEvent? onCollisionStay;
    public OnCollisionEvent? onCollisionExit;

    /// <summary>Added when the object has none.</summary>
    public static CollisionListener? Get(GameObject? gameObject) => EngineUtils.RequireComponent<CollisionListener>(gameObject);

    void OnTriggerEnter(Collider other) => onTriggerEnter?.Invoke(other);
    void OnTriggerStay(Collider other) => onTriggerStay?.Invoke(other);
    void OnTriggerExit(Collider other) => onTriggerExit?.Invoke(other);
    void OnCollisionEnter(Collision collision) => onCollisionEnter?.Invoke(collision);
    void OnCollisionStay(Collision collision) => onCollisionStay?.Invoke(collision);
    void OnCollisionExit(Collision collision) => onCollisionExit?.Invoke(collision);

    public sealed class OnTriggerEvent : EngineEvent<Collider>;
    public sealed class OnCollisionEvent : EngineEvent<Collision>;
}
