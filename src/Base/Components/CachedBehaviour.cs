/*
 * Keeps the transform and game object of a component after the first request, so that later ones
 * skip the engine. Engine callbacks for waking and destruction are routed to virtual methods for
 * subclasses. The static helpers find or require components and accept a null object or component.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>Base of components that ask for their transform many times a frame.</summary>
public abstract class CachedBehaviour : Behaviour
{
    /// <summary>
    /// Tell whether the fields below are filled, so that a repeated request costs one bool test and
    /// no comparison of engine objects.
    /// </summary>
    bool _hasTransform, _hasGameObject;
    [NotStored] protected Transform? m_transform;
    [NotStored] protected GameObject? m_gameObject;

    /// <summary>
    /// Hides the base property without overriding it: code that holds this object as a Component or
    /// Behaviour still gets the uncached one.
    /// </summary>
    public new Transform transform
    {
        get
        {
            if (_hasTransform) return m_transform!;
            _hasTransform = true;
            return m_transform = base.transform;
        }
    }

    public new GameObject gameObject
    {
        get
        {
            if (_hasGameObject) return m_gameObject!;
            _hasGameObject = true;
            return m_gameObject = base.gameObject;
        }
    }

    /// <summary>Points that other objects can be attached to.</summary>
    public virtual Transform[]? subSlots => null;

    protected virtual void OnAwake() { }
    protected virtual void OnFinish() { }

    /// <summary>
    /// Subclasses should override OnAwake and OnFinish; an Awake declared in a subclass would not
    /// call OnAwake by itself.
    /// </summary>
    void Awake() => OnAwake();
    void OnDestroy() => OnFinish();

    /// <summary>
    /// Empty, like the two methods after it: the references are kept per instance, so there is no
    /// shared cache to clear or register with.
    /// </summary>
    public static void ClearBehaviourCache() { }
    public static void GC() { }
    public static void RegisterCachedBehaviourType(Type type) { }

    public static T? Require<T>(GameObject? gameObject) where T : CachedBehaviour => EngineUtils.RequireComponent<T>(gameObject);
    public static T? Require<T>(Component? component) where T : CachedBehaviour =>
        component == null ? null : EngineUtils.RequireComponent<T>(component.gameObject);
    public static T? RequireComponent<T>(GameObject? gameObject) where T : CachedBehaviour => EngineUtils.RequireComponent<T>(gameObject);
    public static T? RequireComponent<T>(GameObject? gameObject, out bool isNew) where T : CachedBehaviour =>
        EngineUtils.RequireComponent<T>(gameObject, out isNew);

    public static T? GetComponent<T>(GameObject? gameObject) where T : Component =>
        gameObject != null && gameObject.TryGetComponent(out T? found) ? found : null;
    public static T? GetComponent<T>(Component? component) where T : Component => component == null ? null : GetComponent<T>(component.gameObject);
    public static T? GetComponentInParent<T>(GameObject? gameObject) where T : Component => gameObject == null ? null : gameObject.GetComponentInParent<T>();
    public static T? GetComponentInParent<T>(Component? component) where T : Component => component == null ? null : component.GetComponentInParent<T>();
    public static T? GetComponentInChildren<T>(GameObject? gameObject) where T : Component =>
        gameObject == null ? null : gameObject.GetComponentInChildren<T>();
    public static T? GetComponentInChildren<T>(Component? component) where T : Component => component == null ? null : component.GetComponentInChildren<T>();

    public static void GetComponentsInChildren<T>(List<T> result, GameObject? gameObject, bool includeInactive) where T : Component
    {
        // Cleared before the null test, so that a null object leaves an empty list and not the
        // results of an earlier search.
        result.Clear();
        if (gameObject != null) gameObject.GetComponentsInChildren(includeInactive, result);
    }
}
