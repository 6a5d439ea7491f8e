using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Place of an object: its pose, its parent and its children.</summary>
public class Transform : Component
{
    /// <summary>Far more than any content needs. What goes through a tree calls itself for each level, and would use up the stack.</summary>
    internal const int DeepestTree = 1000;

    [Stored] Vector3 _localPosition;
    [Stored] Quaternion _localRotation = Quaternion.identity;
    [Stored] Vector3 _localScale = Vector3.one;

    // The angles last written: read back while they still describe the rotation, so that changing one keeps the others.
    Vector3 _angles;

    bool _isWorldKnown;
    Matrix4x4 _world;
    Quaternion _worldRotation;

    Transform? _parent;
    List<Transform>? _children;

    /// <summary>Changes whenever the world pose does after it has been read.</summary>
    internal int PoseVersion { get; private set; }

    /// <summary>Colliders of this object rely on its pose; the next move tells them, once.</summary>
    internal bool HasFollowers { get; set; }

    public Vector3 localPosition
    {
        get => _localPosition;
        set
        {
            _localPosition = value.Or(_localPosition);
            MarkMoved();
        }
    }

    public Quaternion localRotation
    {
        get => _localRotation;
        set
        {
            _localRotation = Normal(value.Or(_localRotation));
            MarkMoved();
        }
    }

    public Vector3 localScale
    {
        get => _localScale;
        set
        {
            _localScale = value.Or(_localScale);
            MarkMoved();
        }
    }

    public Vector3 position
    {
        get => _parent is null ? _localPosition : localToWorldMatrix.position;
        set => localPosition = _parent is { } above ? above.InverseTransformPoint(value) : value;
    }

    public Quaternion rotation
    {
        get
        {
            RefreshWorld();
            return _worldRotation;
        }
        set => localRotation = _parent is { } above ? Quaternion.Inverse(above.rotation) * value : value;
    }

    public Vector3 localEulerAngles
    {
        get => AnglesOf(_localRotation);
        set
        {
            localRotation = Quaternion.Euler(value);
            _angles = value.Or(_angles);
        }
    }

    public Vector3 eulerAngles
    {
        get => AnglesOf(rotation);
        set
        {
            rotation = Quaternion.Euler(value);
            _angles = value.Or(_angles);
        }
    }

    public Vector3 forward
    {
        get => rotation * Vector3.forward;
        set => rotation = Quaternion.LookRotation(value);
    }

    public Vector3 right => rotation * Vector3.right;
    public Vector3 up => rotation * Vector3.up;

    public Matrix4x4 localToWorldMatrix
    {
        get
        {
            RefreshWorld();
            return _world;
        }
    }

    public Matrix4x4 worldToLocalMatrix => localToWorldMatrix.inverse;

    /// <summary>Scale in the world along the object's own axes; exact unless a turned parent is scaled unevenly.</summary>
    public Vector3 lossyScale => _parent is null ? _localScale : ScaleAlong(rotation, localToWorldMatrix);

    public void SetPositionAndRotation(Vector3 position, Quaternion rotation)
    {
        this.position = position;
        this.rotation = rotation;
    }

    public void SetLocalPositionAndRotation(Vector3 localPosition, Quaternion localRotation)
    {
        _localRotation = Normal(localRotation.Or(_localRotation));
        this.localPosition = localPosition;
    }

    public void LookAt(Vector3 point, Vector3 up) => rotation = Quaternion.LookRotation(point - position, up);
    public void LookAt(Vector3 point) => LookAt(point, Vector3.up);

    public Vector3 TransformPoint(Vector3 point) => localToWorldMatrix.MultiplyPoint3x4(point);

    /// <summary>Turned and scaled.</summary>
    public Vector3 TransformVector(Vector3 vector) => localToWorldMatrix.MultiplyVector(vector);

    /// <summary>Turned only.</summary>
    public Vector3 TransformDirection(Vector3 direction) => rotation * direction;

    public Vector3 InverseTransformPoint(Vector3 point)
    {
        if (_parent is { } above) point = above.InverseTransformPoint(point);
        return Unscale(Quaternion.Inverse(_localRotation) * (point - _localPosition));
    }

    public Vector3 InverseTransformVector(Vector3 vector)
    {
        if (_parent is { } above) vector = above.InverseTransformVector(vector);
        return Unscale(Quaternion.Inverse(_localRotation) * vector);
    }

    public Vector3 InverseTransformDirection(Vector3 direction) => Quaternion.Inverse(rotation) * direction;

    internal override void EngineLoaded() => MarkMoved();

    void RefreshWorld()
    {
        if (_isWorldKnown) return;
        Matrix4x4 local = Matrix4x4.TRS(_localPosition, _localRotation, _localScale);
        (_world, _worldRotation) = _parent is { } above ? (above.localToWorldMatrix * local, above.rotation * _localRotation) : (local, _localRotation);
        _isWorldKnown = true;
    }

    /// <summary>Rounding adds up in rotations that are made of the last one again and again, as in a long shake.</summary>
    static Quaternion Normal(Quaternion rotation) => MathF.Abs(Quaternion.Dot(rotation, rotation) - 1) > 1e-6f ? rotation.normalized : rotation;

    // What is below an unknown pose is unknown already, so repeated changes cost nothing further down.
    void MarkMoved()
    {
        if (!_isWorldKnown) return;
        _isWorldKnown = false;
        PoseVersion++;
        TellFollowers();
        foreach (Transform child in Children) child.MarkMoved();
    }

    internal void TellFollowers()
    {
        if (!HasFollowers) return;
        HasFollowers = false;
        PhysicsWorld.MarkMoved(this);
    }

    /// <summary>Takes the local values that give this pose under the present parent.</summary>
    void SetWorld(Matrix4x4 world, Quaternion turned)
    {
        position = world.position;
        rotation = turned;
        if (_parent is not { } above)
        {
            localScale = ScaleAlong(turned, world);
            return;
        }
        // Under a parent that is flat no scale can give the size back: the object keeps its own.
        Matrix4x4 into = above.worldToLocalMatrix;
        if (into != Matrix4x4.zero) localScale = ScaleAlong(_localRotation, into * world);
    }

    Vector3 AnglesOf(Quaternion rotation)
    {
        Quaternion written = Quaternion.Euler(_angles);
        if (MathF.Abs(Quaternion.Dot(written, rotation)) < 0.999999f || Quaternion.Angle(written, rotation) > 0.001f) return rotation.eulerAngles;
        return new Vector3(Wrap(_angles.x), Wrap(_angles.y), Wrap(_angles.z));
    }

    static float Wrap(float degrees)
    {
        float rest = degrees % 360;
        return rest < 0 ? (rest + 360) % 360 : rest;
    }

    static Vector3 ScaleAlong(Quaternion rotation, Matrix4x4 matrix) => new(
        Vector3.Dot(rotation * Vector3.right, matrix.MultiplyVector(Vector3.right)),
        Vector3.Dot(rotation * Vector3.up, matrix.MultiplyVector(Vector3.up)),
        Vector3.Dot(rotation * Vector3.forward, matrix.MultiplyVector(Vector3.forward)));

    // Along an axis that is scaled to nothing every place is the same; 0 stands for all of them.
    Vector3 Unscale(Vector3 v) => new(
        _localScale.x == 0 ? 0 : v.x / _localScale.x,
        _localScale.y == 0 ? 0 : v.y / _localScale.y,
        _localScale.z == 0 ? 0 : v.z / _localScale.z);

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
        if (parent is { } above && !CanJoin(above)) return;
        Transform? old = _parent;
        LeaveParent();
        Place(parent, keepWorld);
        JoinParent(keepWorld);
        gameObject.RefreshActivity();
        TellParents(old);
    }

    bool CanJoin(Transform parent)
    {
        int levels = 1;
        for (Transform? at = parent; at is not null; at = at._parent, levels++)
        {
            if (!ReferenceEquals(at, this)) continue;
            Debug.LogError($"{gameObject.Path} cannot become a child of {parent.gameObject.Path}, which is below it");
            return false;
        }
        if (levels <= DeepestTree) return true;
        Debug.LogError($"{name} cannot become a child of {parent.name}: more than {DeepestTree} objects would be nested in each other");
        return false;
    }

    /// <summary>For places that depend on the parent's; runs while the old one is there.</summary>
    private protected virtual void LeaveParent() { }

    /// <param name="keepWorld">The place in the world stays; else the one that it has under its parent.</param>
    private protected virtual void JoinParent(bool keepWorld) { }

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

    /// <summary>Takes over pose, parent and children of another transform of the same object, which it replaces.</summary>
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
        // Colliders compare it with the version that they know. A move that the old transform has told them of would be forgotten with it.
        PoseVersion = old.PoseVersion + 1;
        HasFollowers = TryGetComponent<Collider>(out _);
        TellFollowers();
        JoinParent(keepWorld: true);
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
