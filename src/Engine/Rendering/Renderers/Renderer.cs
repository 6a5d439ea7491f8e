using System;

namespace Engine;

/// <summary>Base of everything that cameras see.</summary>
public abstract partial class Renderer : Component
{
    [Stored] Bounds? _bounds, _localBounds;

    public bool enabled { get => IsSwitchedOn; set => IsSwitchedOn = value; }

    /// <summary>Whether a camera had it in view in the last frame.</summary>
    public bool isVisible => Time.frameCount - _lastSeen <= 1;

    /// <summary>The box around what is drawn, in the world; can be overridden.</summary>
    public Bounds bounds
    {
        get
        {
            GetPlace(out _, out Bounds world);
            return world;
        }
        set => _bounds = value;
    }

    public Bounds localBounds
    {
        get => _localBounds ?? OwnBounds;
        set => _localBounds = value;
    }

    public void ResetBounds() => _bounds = null;
    public void ResetLocalBounds() => _localBounds = null;

    public ShadowCastingMode shadowCastingMode { get; set; } = ShadowCastingMode.On;
    public bool receiveShadows { get; set; } = true;
    public LightProbeUsage lightProbeUsage { get; set; } = LightProbeUsage.BlendProbes;
    public ReflectionProbeUsage reflectionProbeUsage { get; set; } = ReflectionProbeUsage.BlendProbes;
    /// <summary>Place in the scene's lightmaps; -1 for none.</summary>
    public int lightmapIndex { get; set; } = -1;
    /// <summary>Scale in x and y, offset in z and w.</summary>
    public Vector4 lightmapScaleOffset { get; set; } = new(1, 1, 0, 0);
    public MotionVectorGenerationMode motionVectors { get; set; } = MotionVectorGenerationMode.Object;
    public bool dynamicOcclusion { get; set; } = true;
    public int sortingLayerID { get; set; }
    public int sortingOrder { get; set; }
    /// <summary>Its mesh was combined with others by the content tool.</summary>
    public virtual bool isPartOfStaticBatch => false;

    public Matrix4x4 localToWorldMatrix => transform.localToWorldMatrix;
    public Matrix4x4 worldToLocalMatrix => transform.worldToLocalMatrix;

    /// <summary>How much farther away it counts when things of one order are sorted.</summary>
    internal virtual float SortingShift => 0;

    /// <summary>The box around what is drawn, before the transform.</summary>
    private protected abstract Bounds OwnBounds { get; }

    internal static Bounds Place(in Matrix4x4 m, in Bounds box)
    {
        Vector3 e = box.extents;
        return new Bounds
        {
            center = m.MultiplyPoint3x4(box.center),
            extents = new Vector3(
                MathF.Abs(m.m00) * e.x + MathF.Abs(m.m01) * e.y + MathF.Abs(m.m02) * e.z,
                MathF.Abs(m.m10) * e.x + MathF.Abs(m.m11) * e.y + MathF.Abs(m.m12) * e.z,
                MathF.Abs(m.m20) * e.x + MathF.Abs(m.m21) * e.y + MathF.Abs(m.m22) * e.z),
        };
    }
}
