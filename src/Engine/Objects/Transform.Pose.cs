using System;

namespace Engine;

public partial class Transform
{
    [Stored] Vector3 _localPosition;
    [Stored] Quaternion _localRotation = Quaternion.identity;
    [Stored] Vector3 _localScale = Vector3.one;

    // The angles last written: read back while they still describe the rotation, so that changing one keeps the others.
    Vector3 _angles;

    bool _isWorldKnown;
    Matrix4x4 _world;
    Quaternion _worldRotation;

    /// <summary>Changes whenever the world pose does after it has been read.</summary>
    internal int PoseVersion { get; private set; }

    /// <summary>Colliders of this object rely on its pose; the next move tells them, once.</summary>
    internal bool HasFollowers { get; set; }

    public Vector3 localPosition
    {
        get => _localPosition;
        set
        {
            _localPosition = value;
            MarkMoved();
        }
    }

    public Quaternion localRotation
    {
        get => _localRotation;
        set
        {
            _localRotation = Normal(value);
            MarkMoved();
        }
    }

    public Vector3 localScale
    {
        get => _localScale;
        set
        {
            _localScale = value;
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
            _angles = value;
        }
    }

    public Vector3 eulerAngles
    {
        get => AnglesOf(rotation);
        set
        {
            rotation = Quaternion.Euler(value);
            _angles = value;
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
        _localRotation = Normal(localRotation);
        this.localPosition = localPosition;
    }

    public void LookAt(Vector3 point, Vector3 up) => rotation = Quaternion.LookRotation(point - position, up);
    public void LookAt(Vector3 point) => LookAt(point, Vector3.up);

    internal override void EngineLoaded() => MarkMoved();

    void RefreshWorld()
    {
        if (_isWorldKnown) return;
        Matrix4x4 local = Matrix4x4.TRS(_localPosition, _localRotation, _localScale);
        (_world, _worldRotation) = _parent is { } above ? (above.localToWorldMatrix * local, above.rotation * _localRotation) : (local, _localRotation);
        _isWorldKnown = true;
    }

    /// <summary>Rotations that are made of one another, as by a long shake, would grow. One that is right stays as it was given.</summary>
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
}
