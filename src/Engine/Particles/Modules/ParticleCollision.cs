/*
 * Holds collision settings and a list of planes for other code to read back. AddPlane makes a
 * slot, which GetPlane and SetPlane then reach by index; both check the index first, so a wrong
 * one does not throw. The three multiplier properties store nothing of their own and pass through
 * to their curves.
 */
using System.Collections.Generic;

namespace Engine;

/// <summary>Kept for programs that read it back; has no effect.</summary>
public sealed class ParticleCollision
{
    public bool enabled;
    public int type, mode;
    public ParticleCurve dampen;
    public ParticleCurve bounce = 1;
    public ParticleCurve lifetimeLoss;
    public float minKillSpeed;
    public float maxKillSpeed = 10000;
    public LayerMask collidesWith = -1;
    public bool enableDynamicColliders = true;
    public int maxCollisionShapes = 256;
    public int quality;
    public float voxelSize = 0.5f;
    public float radiusScale = 1;
    public bool sendCollisionMessages;
    public float colliderForce;
    /// <summary>
    /// An initialiser belongs to one name, so the angle flag starts true and the other two false.
    /// </summary>
    public bool multiplyColliderForceByCollisionAngle = true, multiplyColliderForceByParticleSpeed, multiplyColliderForceByParticleSize;

    public float dampenMultiplier { get => dampen.multiplier; set => dampen.multiplier = value; }
    public float bounceMultiplier { get => bounce.multiplier; set => bounce.multiplier = value; }
    public float lifetimeLossMultiplier { get => lifetimeLoss.multiplier; set => lifetimeLoss.multiplier = value; }

    /// <summary>A fresh system has none; writing a slot that does not exist does nothing.</summary>
    [Stored] List<Transform?> _planes = [];

    public int planeCount => _planes.Count;

    /// <summary>
    /// Null means either an index outside the list or a slot that holds null; compare the index
    /// with planeCount to tell them apart.
    /// </summary>
    public Transform? GetPlane(int index) => index >= 0 && index < _planes.Count ? _planes[index] : null;

    public void SetPlane(int index, Transform? plane)
    {
        if (index >= 0 && index < _planes.Count) _planes[index] = plane;
    }

    /// <summary>
    /// The one method here that lengthens the list: on a fresh module, SetPlane(0, plane) takes
    /// hold only after one call of this.
    /// </summary>
    public void AddPlane(Transform? plane) => _planes.Add(plane);
}
