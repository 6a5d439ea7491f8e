using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>
/// A part of a <see cref="GameObject"/>. Callbacks (Awake, OnEnable, Update, ...) are private or public methods found by name.
/// The engine's own components override the Engine... methods below instead; they run just before the callback of the same step.
/// </summary>
public abstract partial class Component : EngineObject
{
    public GameObject gameObject => _gameObject!;
    public Transform transform => _gameObject!.transform;

    /// <summary>A component goes by the name of its object.</summary>
    public override string name { get => gameObject.name; set => gameObject.name = value; }

    public string tag { get => gameObject.tag; set => gameObject.tag = value; }

    /// <summary>Stored fields have been written past the properties; runs before anything wakes, also in templates.</summary>
    internal virtual void EngineLoaded() { }

    /// <summary>First activation in the hierarchy; once.</summary>
    internal virtual void EngineAwake() { }

    /// <summary>The component takes part from now on: its object is active and it is enabled itself.</summary>
    internal virtual void EngineEnable() { }

    internal virtual void EngineDisable() { }

    public bool CompareTag(string tag) => gameObject.CompareTag(tag);
    public Component? GetComponent(Type type) => gameObject.GetComponent(type);
    public Component? GetComponent(string typeName) => gameObject.GetComponent(typeName);
    public T? GetComponent<T>() where T : class => gameObject.GetComponent<T>();
    public bool TryGetComponent(Type type, [NotNullWhen(true)] out Component? component) => gameObject.TryGetComponent(type, out component);
    public bool TryGetComponent<T>([NotNullWhen(true)] out T? component) where T : class => gameObject.TryGetComponent(out component);
    public Component[] GetComponents(Type type) => gameObject.GetComponents(type);
    public T[] GetComponents<T>() where T : class => gameObject.GetComponents<T>();
    public void GetComponents<T>(List<T> results) where T : class => gameObject.GetComponents(results);
    public Component? GetComponentInChildren(Type type, bool inactive = false) => gameObject.GetComponentInChildren(type, inactive);
    public T? GetComponentInChildren<T>(bool inactive = false) where T : class => gameObject.GetComponentInChildren<T>(inactive);
    public Component[] GetComponentsInChildren(Type type, bool inactive = false) => gameObject.GetComponentsInChildren(type, inactive);
    public T[] GetComponentsInChildren<T>(bool inactive = false) where T : class => gameObject.GetComponentsInChildren<T>(inactive);
    public void GetComponentsInChildren<T>(bool inactive, List<T> results) where T : class => gameObject.GetComponentsInChildren(inactive, results);
    public Component? GetComponentInParent(Type type) => gameObject.GetComponentInParent(type);
    public T? GetComponentInParent<T>() where T : class => gameObject.GetComponentInParent<T>();
    public void SendMessage(string method, object? argument = null) => gameObject.SendMessage(method, argument);
    public void Broadcast(string method) => gameObject.Broadcast(method);
}
