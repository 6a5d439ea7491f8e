using System;

namespace Engine;

/// <summary>A named place in a scene or template that carries components; the first one is its transform.</summary>
public sealed partial class GameObject : EngineObject
{
    Transform _transform;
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
}
