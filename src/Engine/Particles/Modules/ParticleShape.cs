/*
 * Describes the place and direction in which particles start, as plain settings that are stored
 * unchecked. A fresh one is switched on and is a cone with radius 1, angle 25 and length 5. The
 * mesh, sprite and texture references start at null. The three speed multipliers pass through to
 * their curves.
 */
namespace Engine;

/// <summary>Where particles begin, and in which direction. Spheres, cones, boxes, circles and edges are simulated; other shapes begin in the middle.</summary>
public sealed class ParticleShape
{
    public bool enabled = true;
    /// <summary>
    /// Needs its initialiser: without it the type would start at 0, which is Sphere.
    /// </summary>
    public ParticleShapeType shapeType = ParticleShapeType.Cone;
    public float randomDirectionAmount, sphericalDirectionAmount, randomPositionAmount;
    public bool alignToDirection;
    public float radius = 1;
    public int radiusMode;
    public float radiusSpread;
    public ParticleCurve radiusSpeed = 1;
    public float radiusThickness = 1;
    public float angle = 25;
    public float length = 5;
    public Vector3 boxThickness;
    public int meshShapeType;
    public Mesh? mesh;
    public MeshRenderer? meshRenderer;
    public SkinnedMeshRenderer? skinnedMeshRenderer;
    public Sprite? sprite;
    public SpriteRenderer? spriteRenderer;
    public bool useMeshMaterialIndex;
    public int meshMaterialIndex;
    public bool useMeshColors = true;
    public float normalOffset;
    public int meshSpawnMode;
    public float meshSpawnSpread;
    public ParticleCurve meshSpawnSpeed = 1;
    public float arc = 360;
    public int arcMode;
    public float arcSpread;
    public ParticleCurve arcSpeed = 1;
    public float donutRadius = 0.2f;
    public Vector3 position, rotation;
    /// <summary>
    /// A vector's own default is zero, and a scale of zero would shrink the shape to a point, so
    /// this must start at one; position and rotation can stay at zero.
    /// </summary>
    public Vector3 scale = Vector3.one;
    public Texture2D? texture;
    public int textureClipChannel;
    public float textureClipThreshold;
    public bool textureColorAffectsParticles = true, textureAlphaAffectsParticles = true;
    public bool textureBilinearFiltering;
    public int textureUVChannel;

    public float radiusSpeedMultiplier { get => radiusSpeed.multiplier; set => radiusSpeed.multiplier = value; }
    public float meshSpawnSpeedMultiplier { get => meshSpawnSpeed.multiplier; set => meshSpawnSpeed.multiplier = value; }
    public float arcSpeedMultiplier { get => arcSpeed.multiplier; set => arcSpeed.multiplier = value; }
}
