using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;

namespace Engine;

/// <summary>A named place in a scene or template that carries components; the first one is its transform.</summary>
public sealed class GameObject : EngineObject
{
    Transform _transform;
    Component[] _components = new Component[4];
    int _componentCount;

    SceneData? _scene;
    bool _isSwitchedOn = true;
    bool _isActive;

    int _layer;
    string _tag = "Untagged";

    public GameObject() : this("New GameObject", []) { }

    // For scripts too, which can pass no spans.
    public GameObject(string name) : this(name, []) { }

    public GameObject(string name, params ReadOnlySpan<Type> components) : this(name, IsLayout(components))
    {
        SceneManager.GetActiveScene().Data!.Add(_transform);
        _isActive = true;
        _transform.Refresh();
        foreach (Type type in components)
        {
            if (!type.IsAssignableTo(typeof(Transform))) AddComponent(type);
        }
    }

    /// <summary>An object in no scene: part of a template, or of a copy that is still being made.</summary>
    internal GameObject(string name, bool layout)
    {
        this.name = name ?? "";
        _transform = (Transform)Append(ComponentType.Of(layout ? typeof(RectTransform) : typeof(Transform)));
    }

    /// <summary>A new object with mesh, default material and a collider of the same shape.</summary>
    public static GameObject CreatePrimitive(PrimitiveType type) => Primitives.Create(type);

    public Transform transform => _transform;

    public Scene scene => new(_scene?.Handle ?? 0);

    /// <summary>0 to 31.</summary>
    public int layer
    {
        get => _layer;
        set
        {
            if (_layer == value) return;
            if (value is < 0 or >= 32)
            {
                Debug.LogError($"Layer {value} does not exist; {Path} stays on layer {_layer}");
                return;
            }
            _layer = value;
            PhysicsWorld.Note(this);
        }
    }

    public string tag
    {
        get => _tag;
        set => _tag = value ?? "Untagged";
    }

    public bool CompareTag(string tag) => _tag == tag;

    /// <summary>The names from the root down to this object.</summary>
    internal string Path => _transform.parent is { } parent ? $"{parent.gameObject.Path}/{name}" : $"/{name}";

    static bool IsLayout(ReadOnlySpan<Type> components)
    {
        foreach (Type type in components)
        {
            if (type == typeof(RectTransform)) return true;
        }
        return false;
    }

    public bool activeSelf => _isSwitchedOn;

    /// <summary>The object and all above it are switched on, and they stand in a scene.</summary>
    public bool activeInHierarchy => _isActive;

    /// <summary>How often the object stopped being active. Its components may have forgotten contacts that they were told of before.</summary>
    internal int Pauses { get; private set; }

    /// <summary>Null for templates.</summary>
    internal SceneData? SceneData => _scene;

    /// <summary>Its destruction has begun; it is never active again.</summary>
    internal bool IsDying { get; private set; }

    public void SetActive(bool active)
    {
        if (_isSwitchedOn == active || IsDestroyed) return;
        _isSwitchedOn = active;
        RefreshActivity();
    }

    /// <summary>In the order of their adding. Valid until a component comes or goes.</summary>
    internal ReadOnlySpan<Component> Components => _components.AsSpan(0, _componentCount);

    /// <summary>On an active object, Awake and OnEnable run before this returns.</summary>
    public Component AddComponent(Type type)
    {
        if (IsDestroyed) return null!;
        if (type == typeof(Collider)) type = typeof(BoxCollider);
        ComponentType info = ComponentType.Of(type);
        if (type.IsAssignableTo(typeof(Transform))) return RequireTransform(info);

        RequiredComponents.Add(this, info);
        Component component = Append(info);
        if (type == typeof(ParticleSystem) && GetComponent(typeof(ParticleSystemRenderer)) == null) AddComponent(typeof(ParticleSystemRenderer));
        component.Refresh();
        return component;
    }

    public T AddComponent<T>() where T : Component => (T)AddComponent(typeof(T));

    /// <summary>Adds the component without waking it.</summary>
    internal Component Append(ComponentType info)
    {
        Component component = info.Create(this);
        if (_componentCount == _components.Length) Array.Resize(ref _components, _componentCount * 2);
        _components[_componentCount++] = component;
        component.SetInPlace();
        return component;
    }

    internal void Remove(Component component)
    {
        int index = Array.IndexOf(_components, component, 0, _componentCount);
        if (index < 0) return;
        _componentCount--;
        Array.Copy(_components, index + 1, _components, index, _componentCount - index);
        _components[_componentCount] = null!;
    }

    /// <summary>An object has one transform: asking for a layout one replaces a plain one, with its place and children.</summary>
    Component RequireTransform(ComponentType info)
    {
        if (info.Type.IsInstanceOfType(_transform)) return _transform;
        Transform old = _transform;
        Component added = Append(info);
        _componentCount--;
        _components[_componentCount] = null!;
        _components[0] = added;
        _transform = (Transform)added;
        _transform.TakeOver(old);
        old.MarkDestroyed();
        added.Refresh();
        return added;
    }

    public Component? GetComponent(Type type)
    {
        if (type == null) return null;
        foreach (Component component in Components)
        {
            if (type.IsInstanceOfType(component)) return component;
        }
        return null;
    }

    /// <summary>By the name of the class or of one it derives from, with or without its namespace.</summary>
    public Component? GetComponent(string typeName)
    {
        foreach (Component component in Components)
        {
            for (Type? type = component.GetType(); type != typeof(EngineObject); type = type!.BaseType)
            {
                if (type!.Name == typeName || type.FullName == typeName) return component;
            }
        }
        return null;
    }

    public T? GetComponent<T>() where T : class
    {
        foreach (Component component in Components)
        {
            if (component is T match) return match;
        }
        return null;
    }

    public bool TryGetComponent(Type type, [NotNullWhen(true)] out Component? component) => (component = GetComponent(type)) is not null;

    public bool TryGetComponent<T>([NotNullWhen(true)] out T? component) where T : class => (component = GetComponent<T>()) is not null;

    public Component[] GetComponents(Type type)
    {
        List<Component> found = Scratch<Component>.Rent();
        AddComponentsTo(type, found);
        return Scratch<Component>.ToArray(found);
    }

    public T[] GetComponents<T>() where T : class
    {
        List<T> found = Scratch<T>.Rent();
        AddComponentsTo(found);
        return Scratch<T>.ToArray(found);
    }

    public void GetComponents<T>(List<T> results) where T : class
    {
        results.Clear();
        AddComponentsTo(results);
    }

    public void GetComponents(Type type, List<Component> results)
    {
        results.Clear();
        AddComponentsTo(type, results);
    }

    public Component? GetComponentInChildren(Type type, bool inactive = false)
    {
        if (!inactive && !_isActive) return null;
        if (GetComponent(type) is { } own) return own;
        foreach (Transform child in _transform.Children)
        {
            if (child.gameObject.GetComponentInChildren(type, inactive) is { } found) return found;
        }
        return null;
    }

    public T? GetComponentInChildren<T>(bool inactive = false) where T : class
    {
        if (!inactive && !_isActive) return null;
        if (GetComponent<T>() is { } own) return own;
        foreach (Transform child in _transform.Children)
        {
            if (child.gameObject.GetComponentInChildren<T>(inactive) is { } found) return found;
        }
        return null;
    }

    public Component[] GetComponentsInChildren(Type type, bool inactive = false)
    {
        List<Component> found = Scratch<Component>.Rent();
        AddComponentsInChildrenTo(type, inactive, found);
        return Scratch<Component>.ToArray(found);
    }

    public T[] GetComponentsInChildren<T>(bool inactive = false) where T : class
    {
        List<T> found = Scratch<T>.Rent();
        AddComponentsInChildrenTo(inactive, found);
        return Scratch<T>.ToArray(found);
    }

    public void GetComponentsInChildren<T>(bool inactive, List<T> results) where T : class
    {
        results.Clear();
        AddComponentsInChildrenTo(inactive, results);
    }

    /// <summary>On this object or the nearest active one above it.</summary>
    public Component? GetComponentInParent(Type type)
    {
        for (Transform? at = _transform; at is not null; at = at.parent)
        {
            if (at.gameObject._isActive && at.gameObject.GetComponent(type) is { } found) return found;
        }
        return null;
    }

    public T? GetComponentInParent<T>() where T : class
    {
        for (Transform? at = _transform; at is not null; at = at.parent)
        {
            if (at.gameObject._isActive && at.gameObject.GetComponent<T>() is { } found) return found;
        }
        return null;
    }

    internal void AddComponentsInChildrenTo(Type type, bool inactive, List<Component> found)
    {
        if (!inactive && !_isActive) return;
        AddComponentsTo(type, found);
        foreach (Transform child in _transform.Children) child.gameObject.AddComponentsInChildrenTo(type, inactive, found);
    }

    internal void AddComponentsInChildrenTo<T>(bool inactive, List<T> found) where T : class
    {
        if (!inactive && !_isActive) return;
        AddComponentsTo(found);
        foreach (Transform child in _transform.Children) child.gameObject.AddComponentsInChildrenTo(inactive, found);
    }

    void AddComponentsTo(Type type, List<Component> found)
    {
        if (type == null) return;
        foreach (Component component in Components)
        {
            if (type.IsInstanceOfType(component)) found.Add(component);
        }
    }

    void AddComponentsTo<T>(List<T> found) where T : class
    {
        foreach (Component component in Components)
        {
            if (component is T match) found.Add(match);
        }
    }

    /// <summary>Calls every component of this object that has the method. The first failure is thrown once all have been called.</summary>
    public void SendMessage(string method, object? argument = null) => Messages.Send(this, method, argument);

    /// <summary>Calls every component of this object and of the active ones below it that has the method. Failures are logged and stay inside.</summary>
    public void Broadcast(string method) => Messages.Broadcast(this, method);

    /// <summary>Calls the woken components of this object, enabled or not.</summary>
    internal void Call(Callback callback)
    {
        for (int i = 0, left = _componentCount; left > 0 && i < _componentCount; left--)
        {
            Component receiver = _components[i];
            if (receiver.IsAwake) receiver.Call(callback);
            if (IsAt(receiver, i)) i++;
        }
    }

    /// <summary>Calls the components of this object that take part.</summary>
    internal void Call<T>(Callback callback, T argument)
    {
        for (int i = 0, left = _componentCount; left > 0 && i < _componentCount; left--)
        {
            Component receiver = _components[i];
            if (receiver.TakesPart) receiver.Call(callback, argument);
            if (IsAt(receiver, i)) i++;
        }
    }

    /// <summary>False when its callback destroyed it: the next component has come to its place.</summary>
    bool IsAt(Component component, int index) => index < _componentCount && ReferenceEquals(_components[index], component);

    /// <summary>
    /// The first active object of that name in any loaded scene. Steps after a slash are direct children;
    /// a path that begins with a slash starts at a root.
    /// </summary>
    public static GameObject? Find(string path) => ObjectSearch.ByPath(path);

    public static GameObject? FindWithTag(string tag) => ObjectSearch.ByTag(tag);
    public static GameObject[] FindGameObjectsWithTag(string tag) => ObjectSearch.AllByTag(tag);

    /// <summary>Puts the finished tree among the roots of a scene and wakes it.</summary>
    internal void EnterScene(SceneData scene)
    {
        scene.Add(_transform);
        RefreshActivity();
    }

    internal void TakeSettings(GameObject source)
    {
        TakeSettings(source._isSwitchedOn, source._layer, source._tag);
        hideFlags = source.hideFlags;
    }

    /// <summary>For an object in no scene: nothing wakes or hears of it.</summary>
    internal void TakeSettings(bool active, int layer, string? tag)
    {
        _isSwitchedOn = active;
        this.layer = layer;
        this.tag = tag ?? _tag;
    }

    internal void MarkDying() => IsDying = true;

    /// <summary>All callbacks have run: the object and its components are dead from here on. Their fields stay readable.</summary>
    internal void Bury()
    {
        foreach (Component component in Components) component.MarkDestroyed();
        _componentCount = 0;
        MarkDestroyed();
        // Where the parent went with it, nobody looks at the list of children any more.
        if (_transform.parent is not { IsDestroyed: true }) _transform.Detach();
    }

    /// <summary>Brings the activity of the object and all below it in line with its parent, and runs the callbacks that follow from it.</summary>
    internal void RefreshActivity() => RefreshActivity([_transform]);

    /// <summary>The components of all the roots wake together, in one common order.</summary>
    internal static void RefreshActivity(ReadOnlySpan<Transform> roots)
    {
        List<Component> affected = Scratch<Component>.Rent();
        foreach (Transform root in roots)
        {
            GameObject owner = root.gameObject;
            owner.Spread(root.parent is { } parent ? parent.gameObject._isActive : owner._scene != null, affected);
        }
        ExecutionOrder.Sort(affected);
        foreach (Component component in affected)
        {
            component.Refresh();
            if (component is Behaviour behaviour && !component.gameObject._isActive) behaviour.StopAllRoutines();
        }
        Scratch<Component>.Return(affected);
    }

    internal void JoinScene(SceneData? scene)
    {
        if (_scene == scene) return;
        _scene = scene;
        foreach (Transform child in _transform.Children) child.gameObject.JoinScene(scene);
    }

    void Spread(bool parentActive, List<Component> affected)
    {
        bool active = parentActive && _isSwitchedOn && !IsDying;
        if (active == _isActive) return;
        _isActive = active;
        if (!active) Pauses++;
        affected.AddRange(Components);
        foreach (Transform child in _transform.Children) child.gameObject.Spread(active, affected);
    }
}
