using System;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>A shape that rays hit and other shapes touch. It follows its transform; nothing pushes it.</summary>
public abstract class Collider : Component
{
    /// <summary>In the world. The tree of colliders takes none that are much larger.</summary>
    const float LargestSize = 1e7f;

    int _poseVersion = -1;
    bool _isReshaped;

    protected Collider() => Proxy = new ColliderProxy(this);

    public bool enabled { get => IsSwitchedOn; set => IsSwitchedOn = value; }

    /// <summary>Hears of others inside it instead of being bumped into; rays pass through.</summary>
    public bool isTrigger
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            if (TakesPart) PhysicsWorld.Note(this);
        }
    }

    /// <summary>In the world; empty while the collider takes no part.</summary>
    public Bounds bounds
    {
        get
        {
            if (!TakesPart) return default;
            PhysicsWorld.Follow();
            return WorldBounds;
        }
    }

    internal ColliderProxy Proxy { get; }

    internal Bounds WorldBounds { get; private set; }

    /// <summary>Switched on since the last question; the tree takes it with the next one.</summary>
    internal bool IsNew { get; set; }
    internal bool IsInTree { get; set; }

    /// <summary>Since the last step.</summary>
    internal bool HasMoved { get; set; }

    /// <summary>Moved, enabled or reshaped since the last step: its contacts are looked up anew.</summary>
    internal bool IsNoted { get; set; }

    internal override void EngineEnable() => PhysicsWorld.Add(this);
    internal override void EngineDisable() => PhysicsWorld.Remove(this);

    /// <summary>Works out the shape in the world.</summary>
    private protected abstract Bounds Place(Matrix4x4 pose);

    /// <summary>The nearest point where a ray of length 1 enters the shape from outside.</summary>
    internal abstract bool IsHit(Ray ray, out float distance, out Vector3 normal);

    /// <summary>The point and direction in which the shapes touch, seen from this one.</summary>
    internal abstract bool Touches(Collider other, out Vector3 point, out Vector3 normal);

    /// <summary>For properties that the shape follows.</summary>
    private protected void Reshape<T>(ref T field, T value)
    {
        field = value;
        _isReshaped = true;
        transform.TellFollowers();
    }

    /// <summary>True when the shape is no longer where it was.</summary>
    internal bool FollowTransform()
    {
        Transform place = transform;
        Matrix4x4 pose = place.localToWorldMatrix;
        place.HasFollowers = true;
        if (_poseVersion == place.PoseVersion && !_isReshaped) return false;
        (_poseVersion, _isReshaped) = (place.PoseVersion, false);
        if (FlatPose.IsFlat(pose)) FlatPose.Thicken(ref pose, place.rotation);
        try
        {
            WorldBounds = Place(pose);
            // Boxes around it, and so all that is near it, would be found by no ray.
            if (!float.IsFinite(WorldBounds.center.sqrMagnitude) || !(WorldBounds.size.magnitude <= LargestSize))
                throw new InvalidOperationException($"its place or size is not a number, endless, or above {LargestSize:0}");
        }
        catch (Exception failure)
        {
            // Thrown further it would reach whoever casts a ray, wherever in the scene.
            Failures.ReportOnce(failure, this, nameof(Place));
            WorldBounds = default;
        }
        return true;
    }
}

/// <summary>A collider's place in the tree in which rays and overlaps are looked up.</summary>
sealed class ColliderProxy(Collider collider) : IDynamicTreeProxy, IRayCastable
{
    internal readonly Collider Collider = collider;

    public int SetIndex { get; set; } = -1;
    public int NodePtr { get; set; }
    public JVector Velocity => JVector.Zero;
    public JBoundingBox WorldBoundingBox => Collider.WorldBounds.ToTree();

    public bool RayCast(in JVector origin, in JVector direction, out JVector normal, out float lambda)
    {
        bool isHit = Collider.IsHit(new Ray(origin.ToEngine(), direction.ToEngine()), out lambda, out Vector3 side);
        normal = side.ToTree();
        return isHit;
    }
}
