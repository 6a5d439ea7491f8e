using System;
using System.Collections.Generic;

namespace Engine;

public sealed partial class GameObject
{
    SceneData? _scene;
    bool _isSwitchedOn = true;
    bool _isActive;

    public bool activeSelf => _isSwitchedOn;

    /// <summary>The object and all above it are switched on, and they stand in a scene.</summary>
    public bool activeInHierarchy => _isActive;

    /// <summary>How often it stopped being active. What was told to its components before may be forgotten.</summary>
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
