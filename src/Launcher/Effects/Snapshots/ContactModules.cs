/*
 * Stores how particles collide and how they react to trigger colliders, so that one system can be
 * given the settings of another. CopyFrom reads an enabled module and gathers its planes or
 * colliders into a list without gaps. ApplyTo enables the module of the target, writes the plain
 * values and then goes through the slots from the first to the last. Planes and colliders are held
 * by reference, so systems that get the same record point to the same objects.
 */
using System.Collections.Generic;
using Engine;

namespace Morvek.Core.Gfx;

// Both write only slots that the system has: a fresh one has none.

public sealed class CollisionModule
{
    public int type, mode;
    public MinMaxCurve dampen, bounce, lifetimeLoss;
    public float dampenMultiplier, bounceMultiplier, lifetimeLossMultiplier, minKillSpeed, maxKillSpeed, voxelSize, radiusScale, colliderForce;
    public LayerMask collidesWith;
    public bool enableDynamicColliders, sendCollisionMessages;
    public bool multiplyColliderForceByCollisionAngle, multiplyColliderForceByParticleSpeed, multiplyColliderForceByParticleSize;
    public int maxCollisionShapes, quality;
    /// <summary>
    /// Null, rather than an empty list, when CopyFrom found no plane.
    /// </summary>
    public List<Transform>? planes;

    public int maxPlaneCount => planes?.Count ?? 0;

    public bool CopyFrom(ParticleCollision source)
    {
        // A disabled source leaves the fields as they were, so after false they don't describe
        // that source.
        if (!source.enabled) return false;
        (type, mode, dampen, dampenMultiplier) = (source.type, source.mode, source.dampen, source.dampenMultiplier);
        (bounce, bounceMultiplier, lifetimeLoss, lifetimeLossMultiplier) =
            (source.bounce, source.bounceMultiplier, source.lifetimeLoss, source.lifetimeLossMultiplier);
        (minKillSpeed, maxKillSpeed, collidesWith) = (source.minKillSpeed, source.maxKillSpeed, source.collidesWith);
        (enableDynamicColliders, maxCollisionShapes, quality) = (source.enableDynamicColliders, source.maxCollisionShapes, source.quality);
        (voxelSize, radiusScale, sendCollisionMessages, colliderForce) =
            (source.voxelSize, source.radiusScale, source.sendCollisionMessages, source.colliderForce);
        multiplyColliderForceByCollisionAngle = source.multiplyColliderForceByCollisionAngle;
        multiplyColliderForceByParticleSpeed = source.multiplyColliderForceByParticleSpeed;
        multiplyColliderForceByParticleSize = source.multiplyColliderForceByParticleSize;
        // Dropped first, as the loop adds to a list that exists: a record that is read twice would
        // otherwise keep the planes of both readings.
        planes = null;
        for (int i = 0; i < source.planeCount; i++)
        {
            // Empty slots are skipped, so places can shift: a source with planes in slots 0 and 2
            // gives a list with places 0 and 1. The pattern tests the bare reference, whereas !=
            // can use an operator that the type defines.
            if (source.GetPlane(i) is { } plane && plane != null) (planes ??= new List<Transform>(source.planeCount)).Add(plane);
        }
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleCollision target = system.collision;
        target.enabled = true;
        (target.type, target.mode, target.dampen, target.dampenMultiplier) = (type, mode, dampen, dampenMultiplier);
        (target.bounce, target.bounceMultiplier, target.lifetimeLoss, target.lifetimeLossMultiplier) =
            (bounce, bounceMultiplier, lifetimeLoss, lifetimeLossMultiplier);
        (target.minKillSpeed, target.maxKillSpeed, target.collidesWith) = (minKillSpeed, maxKillSpeed, collidesWith);
        (target.enableDynamicColliders, target.maxCollisionShapes, target.quality) = (enableDynamicColliders, maxCollisionShapes, quality);
        (target.voxelSize, target.radiusScale, target.sendCollisionMessages, target.colliderForce) =
            (voxelSize, radiusScale, sendCollisionMessages, colliderForce);
        target.multiplyColliderForceByCollisionAngle = multiplyColliderForceByCollisionAngle;
        target.multiplyColliderForceByParticleSpeed = multiplyColliderForceByParticleSpeed;
        target.multiplyColliderForceByParticleSize = multiplyColliderForceByParticleSize;
        // Runs over the slots of the target, so that those past the end of the list are cleared:
        // with three slots and two planes, slot 2 gets null.
        for (int i = 0; i < target.planeCount; i++) target.SetPlane(i, i < maxPlaneCount ? planes![i] : null);
        return true;
    }
}

/// <summary>
/// Works as CollisionModule does, but with colliders in place of planes.
/// </summary>
public sealed class TriggerModule
{
    public int inside, outside, enter, exit;
    /// <summary>Kept in stored records; systems keep their own.</summary>
    public float radiusScale;
    public List<Component>? colliders;

    public bool CopyFrom(ParticleTrigger source)
    {
        if (!source.enabled) return false;
        (inside, outside, enter, exit) = (source.inside, source.outside, source.enter, source.exit);
        colliders = null;
        for (int i = 0; i < source.colliderCount; i++)
        {
            // The list is made at the first collider found, so null stands for none, and its order
            // is that of the slots.
            if (source.GetCollider(i) is { } collider && collider != null) (colliders ??= new List<Component>(source.colliderCount)).Add(collider);
        }
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleTrigger target = system.trigger;
        target.enabled = true;
        (target.inside, target.outside, target.enter, target.exit) = (inside, outside, enter, exit);
        // A null list counts as length 0, which sets every slot of the target to null.
        for (int i = 0; i < target.colliderCount; i++) target.SetCollider(i, i < (colliders?.Count ?? 0) ? colliders![i] : null);
        return true;
    }
}
