/*
 * Keeps the emission shape of a particle system and puts it on another. CopyFrom reads the
 * module's settings when it is on, and ApplyTo writes them back in the same groups and switches
 * the target's module on. The settings of all shape kinds are carried, whichever kind is chosen,
 * so neither method has to branch on the shape type. ParticleSystemData owns the record and turns
 * the shape module off when there is none.
 */
using Engine;

namespace Morvek.Core.Gfx;

/// <summary>Where particles begin.</summary>
public sealed class ShapeModule
{
    /// <summary>
    /// Copied like any other value; no code here checks that the fields that belong to the type are
    /// filled.
    /// </summary>
    public ParticleShapeType shapeType;
    /// <summary>
    /// Fields for shapes not in use are kept as well, so a target that was used before doesn't hold
    /// on to old values for them.
    /// </summary>
    public float randomDirectionAmount, sphericalDirectionAmount, randomPositionAmount, radius, radiusSpread, radiusSpeedMultiplier, radiusThickness, angle,
        length, normalOffset, meshSpawnSpread, meshSpawnSpeedMultiplier, arc, arcSpread, arcSpeedMultiplier, donutRadius, textureClipThreshold;
    public bool alignToDirection, useMeshMaterialIndex, useMeshColors, textureColorAffectsParticles, textureAlphaAffectsParticles, textureBilinearFiltering;
    /// <summary>
    /// Modes and channels are carried as plain numbers and handed back unchanged, without a range
    /// check.
    /// </summary>
    public int radiusMode, meshShapeType, meshMaterialIndex, meshSpawnMode, arcMode, textureClipChannel, textureUVChannel;
    /// <summary>
    /// Each has a multiplier among the floats above. In ApplyTo the curve is assigned before its
    /// multiplier, since tuple assignments run from left to right.
    /// </summary>
    public MinMaxCurve radiusSpeed, meshSpawnSpeed, arcSpeed;
    public Vector3 boxThickness, position, rotation, scale;
    /// <summary>
    /// The assets and renderers from here down are passed on as they are: no copy is made and no
    /// counterpart is looked up in the target effect, unlike the sub-emitters, which go by index.
    /// Null is carried too and clears what the target had.
    /// </summary>
    public Mesh? mesh;
    public MeshRenderer? meshRenderer;
    public SkinnedMeshRenderer? skinnedMeshRenderer;
    public Sprite? sprite;
    public SpriteRenderer? spriteRenderer;
    public Texture2D? texture;

    public bool CopyFrom(ParticleShape source)
    {
        // Gives false and changes nothing when the module is off. ParticleSystemData has already
        // tested this, so there it always goes on.
        if (!source.enabled) return false;
        (shapeType, randomDirectionAmount, sphericalDirectionAmount) = (source.shapeType, source.randomDirectionAmount, source.sphericalDirectionAmount);
        (randomPositionAmount, alignToDirection, radius, radiusMode) = (source.randomPositionAmount, source.alignToDirection, source.radius, source.radiusMode);
        (radiusSpread, radiusSpeed, radiusSpeedMultiplier) = (source.radiusSpread, source.radiusSpeed, source.radiusSpeedMultiplier);
        (radiusThickness, angle, length, boxThickness) = (source.radiusThickness, source.angle, source.length, source.boxThickness);
        (meshShapeType, mesh, meshRenderer, skinnedMeshRenderer) = (source.meshShapeType, source.mesh, source.meshRenderer, source.skinnedMeshRenderer);
        (sprite, spriteRenderer, useMeshMaterialIndex) = (source.sprite, source.spriteRenderer, source.useMeshMaterialIndex);
        (meshMaterialIndex, useMeshColors, normalOffset) = (source.meshMaterialIndex, source.useMeshColors, source.normalOffset);
        (meshSpawnMode, meshSpawnSpread) = (source.meshSpawnMode, source.meshSpawnSpread);
        (meshSpawnSpeed, meshSpawnSpeedMultiplier, arc, arcMode) = (source.meshSpawnSpeed, source.meshSpawnSpeedMultiplier, source.arc, source.arcMode);
        (arcSpread, arcSpeed, arcSpeedMultiplier, donutRadius) = (source.arcSpread, source.arcSpeed, source.arcSpeedMultiplier, source.donutRadius);
        (position, rotation, scale, texture, textureClipChannel) = (source.position, source.rotation, source.scale, source.texture, source.textureClipChannel);
        (textureClipThreshold, textureColorAffectsParticles) = (source.textureClipThreshold, source.textureColorAffectsParticles);
        (textureAlphaAffectsParticles, textureBilinearFiltering) = (source.textureAlphaAffectsParticles, source.textureBilinearFiltering);
        textureUVChannel = source.textureUVChannel;
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        // The module is changed in place, so this relies on the system handing out a view of
        // itself and not a detached copy.
        ParticleShape target = system.shape;
        // Switches the module on whatever its state was; turning it off is up to
        // ParticleSystemData, which has no record to call in that case.
        target.enabled = true;
        (target.shapeType, target.randomDirectionAmount, target.sphericalDirectionAmount) = (shapeType, randomDirectionAmount, sphericalDirectionAmount);
        (target.randomPositionAmount, target.alignToDirection, target.radius, target.radiusMode) = (randomPositionAmount, alignToDirection, radius, radiusMode);
        (target.radiusSpread, target.radiusSpeed, target.radiusSpeedMultiplier) = (radiusSpread, radiusSpeed, radiusSpeedMultiplier);
        (target.radiusThickness, target.angle, target.length, target.boxThickness) = (radiusThickness, angle, length, boxThickness);
        (target.meshShapeType, target.mesh, target.meshRenderer, target.skinnedMeshRenderer) = (meshShapeType, mesh, meshRenderer, skinnedMeshRenderer);
        (target.sprite, target.spriteRenderer, target.useMeshMaterialIndex) = (sprite, spriteRenderer, useMeshMaterialIndex);
        (target.meshMaterialIndex, target.useMeshColors, target.normalOffset) = (meshMaterialIndex, useMeshColors, normalOffset);
        (target.meshSpawnMode, target.meshSpawnSpread) = (meshSpawnMode, meshSpawnSpread);
        (target.meshSpawnSpeed, target.meshSpawnSpeedMultiplier, target.arc, target.arcMode) = (meshSpawnSpeed, meshSpawnSpeedMultiplier, arc, arcMode);
        (target.arcSpread, target.arcSpeed, target.arcSpeedMultiplier, target.donutRadius) = (arcSpread, arcSpeed, arcSpeedMultiplier, donutRadius);
        (target.position, target.rotation, target.scale, target.texture, target.textureClipChannel) = (position, rotation, scale, texture, textureClipChannel);
        (target.textureClipThreshold, target.textureColorAffectsParticles) = (textureClipThreshold, textureColorAffectsParticles);
        (target.textureAlphaAffectsParticles, target.textureBilinearFiltering) = (textureAlphaAffectsParticles, textureBilinearFiltering);
        target.textureUVChannel = textureUVChannel;
        // There is no path that fails, so the result is always true.
        return true;
    }
}
