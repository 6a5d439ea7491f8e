using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Place of an object: its pose, its parent and its children.</summary>
public partial class Transform : Component
{
    Transform? _parent;
    List<Transform>? _children;

    public Transform? parent { get => _parent; set => SetParent(value); }

    public Transform root
    {
        get
        {
            Transform top = this;
            while (top._parent is { } above) top = above;
            return top;
        }
    }

    public int childCount => _children?.Count ?? 0;

    /// <summary>Valid until a child comes or goes.</summary>
    internal ReadOnlySpan<Transform> Children => CollectionsMarshal.AsSpan(_children);

    /// <summary>Changes whenever any transform gets another parent or place among its siblings.</summary>
    internal static int OrderVersion { get; private set; }

    List<Transform>? Siblings => _parent is { } above ? above._children : gameObject.SceneData?.Roots;

    public Transform GetChild(int index) =>
        (uint)index < (uint)childCount ? _children![index]
            : throw new ArgumentOutOfRangeException(nameof(index), $"{gameObject.Path} has {childCount} children, no child {index}");

    /// <summary>Makes this the last child of the parent, or the last root of its scene. The whole subtree joins the parent's scene.</summary>
    public void SetParent(Transform? parent, bool keepWorld = true)
    {
        if (!parent) parent = null;
        if (IsDestroyed || ReferenceEquals(parent, _parent)) return;
        if (parent is { } above && above.IsChildOf(this))
        {
            Debug.LogError($"{gameObject.Path} cannot become a child of {above.gameObject.Path}, which is below it");
            return;
        }
        Transform? old = _parent;
        Place(parent, keepWorld);
        gameObject.RefreshActivity();
        TellParents(old);
    }

    public int GetSiblingIndex() => Siblings is { } siblings ? IndexIn(siblings) : 0;

    public void SetSiblingIndex(int index)
    {
        if (IsDestroyed || Siblings is not { } siblings) return;
        int present = IndexIn(siblings);
        index = Math.Clamp(index, 0, siblings.Count - 1);
        if (index == present) return;
        siblings.RemoveAt(present);
        siblings.Insert(index, this);
        OrderVersion++;
        if (_parent is { } above) Tell(above, Callback.OnChildrenChanged);
    }

    public void SetAsFirstSibling() => SetSiblingIndex(0);
    public void SetAsLastSibling() => SetSiblingIndex(int.MaxValue);

    /// <summary>True for the transform itself too.</summary>
    public bool IsChildOf(Transform? other)
    {
        if (!other) return false;
        for (Transform? at = this; at is not null; at = at._parent)
        {
            if (ReferenceEquals(at, other)) return true;
        }
        return false;
    }

    /// <summary>One direct child per step of the path, inactive ones included; an empty path is the transform itself.</summary>
    public Transform? Find(string path) => path == null ? null : Find(path.AsSpan(), activeOnly: false);

    internal Transform? Find(ReadOnlySpan<char> path, bool activeOnly)
    {
        if (path.IsEmpty) return this;
        int slash = path.IndexOf('/');
        ReadOnlySpan<char> step = slash < 0 ? path : path[..slash], rest = slash < 0 ? [] : path[(slash + 1)..];
        foreach (Transform child in Children)
        {
            if (!step.SequenceEqual(child.gameObject.name) || activeOnly && !child.gameObject.activeInHierarchy) continue;
            if (child.Find(rest, activeOnly) is { } found) return found;
        }
        return null;
    }

    /// <summary>Puts the transform under the parent, without any callback.</summary>
    internal void Place(Transform? parent, bool keepWorld)
    {
        Matrix4x4 world = keepWorld ? localToWorldMatrix : default;
        Quaternion turned = keepWorld ? rotation : default;
        SceneData? scene = parent is { } above ? above.gameObject.SceneData : gameObject.SceneData;
        Detach();
        _parent = parent;
        OrderVersion++;
        if (parent is { } owner) (owner._children ??= []).Add(this);
        else scene?.Roots.Add(this);
        gameObject.JoinScene(scene);
        MarkMoved();
        if (keepWorld) SetWorld(world, turned);
    }

    internal void MoveToScene(SceneData scene)
    {
        if (gameObject.SceneData == scene) return;
        Detach();
        scene.Add(this);
    }

    internal void Detach()
    {
        if (Siblings is { } siblings && IndexIn(siblings) is >= 0 and int index) siblings.RemoveAt(index);
    }

    /// <summary>Stands in for another transform of the same object.</summary>
    internal void TakeOver(Transform old)
    {
        (_localPosition, _localRotation, _localScale) = (old._localPosition, old._localRotation, old._localScale);
        (_parent, _children) = (old._parent, old._children);
        if (Siblings is { } siblings) siblings[old.IndexIn(siblings)] = this;
        foreach (Transform child in Children)
        {
            child._parent = this;
            // Its world pose must not be known while that of its new parent is not: the parent's next move would pass it by.
            child.MarkMoved();
        }
        old._children = null;
        HasFollowers = old.HasFollowers;
        TellFollowers();
    }

    void TellParents(Transform? old)
    {
        Tell(this, Callback.OnParentChanged);
        if (old is { } left) Tell(left, Callback.OnChildrenChanged);
        if (_parent is { } joined) Tell(joined, Callback.OnChildrenChanged);
    }

    internal static void Tell(Transform target, Callback callback)
    {
        if (!target.gameObject.IsDying) target.gameObject.Call(callback);
    }

    // Newest first: what is taken away is mostly what came last.
    int IndexIn(List<Transform> siblings)
    {
        for (int i = siblings.Count - 1; i >= 0; i--)
        {
            if (ReferenceEquals(siblings[i], this)) return i;
        }
        return -1;
    }
}
