using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;

namespace Engine;

public sealed partial class GameObject : EngineObject
{
    public GameObject(string name = "New GameObject", params ReadOnlySpan<Type> components) => throw new NotImplementedException();

    public Transform transform => throw new NotImplementedException();
    public Scene scene => throw new NotImplementedException();
    public int layer { get; set; }
    public string tag { get; set; } = "Untagged";
    public bool activeSelf => throw new NotImplementedException();
    public bool activeInHierarchy => throw new NotImplementedException();

    public void SetActive(bool active) => throw new NotImplementedException();
    public bool CompareTag(string tag) => throw new NotImplementedException();

    public Component AddComponent(Type type) => throw new NotImplementedException();
    public T AddComponent<T>() where T : Component => (T)AddComponent(typeof(T));

    public Component? GetComponent(Type type) => throw new NotImplementedException();
    public Component? GetComponent(string typeName) => throw new NotImplementedException();
    public T? GetComponent<T>() where T : class => throw new NotImplementedException();
    public bool TryGetComponent(Type type, [NotNullWhen(true)] out Component? component) => throw new NotImplementedException();
    public bool TryGetComponent<T>([NotNullWhen(true)] out T? component) where T : class => throw new NotImplementedException();
    public Component[] GetComponents(Type type) => throw new NotImplementedException();
    public T[] GetComponents<T>() where T : class => throw new NotImplementedException();
    public void GetComponents<T>(List<T> results) where T : class => throw new NotImplementedException();
    public void GetComponents(Type type, List<Component> results) => throw new NotImplementedException();
    public Component? GetComponentInChildren(Type type, bool inactive = false) => throw new NotImplementedException();
    public T? GetComponentInChildren<T>(bool inactive = false) where T : class => throw new NotImplementedException();
    public Component[] GetComponentsInChildren(Type type, bool inactive = false) => throw new NotImplementedException();
    public T[] GetComponentsInChildren<T>(bool inactive = false) where T : class => throw new NotImplementedException();
    public void GetComponentsInChildren<T>(bool inactive, List<T> results) where T : class => throw new NotImplementedException();
    public Component? GetComponentInParent(Type type) => throw new NotImplementedException();
    public T? GetComponentInParent<T>() where T : class => throw new NotImplementedException();

    public void SendMessage(string method, object? argument = null) => throw new NotImplementedException();
    public void Broadcast(string method) => throw new NotImplementedException();

    public static GameObject? Find(string path) => throw new NotImplementedException();
    public static GameObject? FindWithTag(string tag) => throw new NotImplementedException();
    public static GameObject[] FindGameObjectsWithTag(string tag) => throw new NotImplementedException();
    public static GameObject CreatePrimitive(PrimitiveType type) => throw new NotImplementedException();
}

public enum PrimitiveType { Sphere = 0, Cube = 3, Quad = 5 }
