using System;

namespace Engine;

public sealed partial class GameObject
{
    Component[] _components = new Component[4];
    int _componentCount;

    /// <summary>In the order of their adding. Valid until a component comes or goes.</summary>
    internal ReadOnlySpan<Component> Components => _components.AsSpan(0, _componentCount);

    /// <summary>On an active object, Awake and OnEnable run before this returns.</summary>
    public Component AddComponent(Type type)
    {
        if (IsDestroyed) return null!;
        if (type == typeof(Collider)) type = typeof(BoxCollider);
        ComponentType info = ComponentType.Of(type);
        if (type.IsAssignableTo(typeof(Transform))) return RequireTransform(info);

        AddRequired(info);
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

    /// <summary>Another component of the object needs this one, and nothing else here could stand in for it.</summary>
    internal bool IsRequired(Component component)
    {
        foreach (Component other in Components)
        {
            if (other.IsDying || ReferenceEquals(other, component)) continue;
            foreach (Type required in other.Class.Required)
            {
                if (required.IsInstanceOfType(component) && CountOf(required) == 1) return true;
            }
        }
        return false;
    }

    /// <summary>Adds what the present components require and a document left out.</summary>
    internal void AddRequired()
    {
        for (int i = 0; i < _componentCount; i++) AddRequired(_components[i].Class);
    }

    void AddRequired(ComponentType info)
    {
        if (info.Required.Length == 0 || info.IsBeingAdded) return;
        info.IsBeingAdded = true;
        try
        {
            foreach (Type required in info.Required)
            {
                if (GetComponent(required) == null && !ComponentTypeIsBeingAdded(required)) AddComponent(required);
            }
        }
        finally
        {
            info.IsBeingAdded = false;
        }
    }

    static bool ComponentTypeIsBeingAdded(Type type) => !type.IsAbstract && ComponentType.Of(type).IsBeingAdded;

    int CountOf(Type type)
    {
        int count = 0;
        foreach (Component component in Components)
        {
            if (!component.IsDying && type.IsInstanceOfType(component)) count++;
        }
        return count;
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
}
