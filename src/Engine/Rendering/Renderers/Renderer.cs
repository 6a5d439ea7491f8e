using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Base of everything that cameras see.</summary>
public abstract class Renderer : Component
{
    static Renderer[] s_active = new Renderer[256];
    static int s_count;

    /// <summary>Its place in the list of active ones, -1 outside of it.</summary>
    int _index = -1;
    int _lastSeen = -2;

    [Stored] Bounds? _bounds, _localBounds;
    [Stored] Material?[] _materials = [];
    bool _ownsMaterials;
    bool _isWarned;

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

    private protected bool HasLocalBounds => _localBounds is not null;

    public void ResetBounds() => _bounds = null;
    public void ResetLocalBounds() => _localBounds = null;

    public ShadowCastingMode shadowCastingMode { get; set; } = ShadowCastingMode.On;
    /// <summary>Place in the scene's lightmaps; -1 for none.</summary>
    public int lightmapIndex { get; set; } = -1;
    /// <summary>Scale in x and y, offset in z and w.</summary>
    public Vector4 lightmapScaleOffset { get; set => field = value.Or(field); } = new(1, 1, 0, 0);
    public int sortingLayerID { get; set; }
    public int sortingOrder { get; set; }

    // Kept without effect.
    public bool receiveShadows { get; set; } = true;
    public LightProbeUsage lightProbeUsage { get; set; } = LightProbeUsage.BlendProbes;
    public ReflectionProbeUsage reflectionProbeUsage { get; set; } = ReflectionProbeUsage.BlendProbes;
    public MotionVectorGenerationMode motionVectors { get; set; } = MotionVectorGenerationMode.Object;
    public bool dynamicOcclusion { get; set; } = true;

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

    /// <summary>All renderers that take part, in no order.</summary>
    internal static ReadOnlySpan<Renderer> Active => s_active.AsSpan(0, s_count);

    internal override void EngineEnable()
    {
        if (_index >= 0) return;
        if (s_count == s_active.Length) Array.Resize(ref s_active, s_count * 2);
        _index = s_count++;
        s_active[_index] = this;
    }

    internal override void EngineDisable()
    {
        if (_index < 0) return;
        // The last one takes its place.
        var last = s_active[--s_count];
        last._index = _index;
        s_active[_index] = last;
        s_active[s_count] = null!;
        _index = -1;
    }

    /// <summary>Where the renderer is now, and the box that decides whether it is seen.</summary>
    internal void GetPlace(out Matrix4x4 matrix, out Bounds world)
    {
        FindPlace(out matrix, out world);
        if (_bounds is { } set) world = set;
    }

    private protected virtual void FindPlace(out Matrix4x4 matrix, out Bounds world)
    {
        matrix = transform.localToWorldMatrix;
        world = Place(matrix, localBounds);
        if (FlatPose.IsFlat(matrix)) FlatPose.Thicken(ref matrix, transform.rotation);
    }

    /// <summary>False for a renderer that this camera does not draw.</summary>
    internal virtual bool IsSeenBy(Camera camera) => true;

    internal void MarkSeen() => _lastSeen = Time.frameCount;

    /// <summary>Adds what is to be drawn of a renderer that is in view.</summary>
    internal abstract void Collect(Picture picture, in VisibleRenderer place);

    /// <summary>The material of slot 0 as it was assigned.</summary>
    public Material? sharedMaterial
    {
        get => _materials.Length > 0 ? _materials[0] : null;
        set
        {
            if (_materials.Length == 0) _materials = new Material?[1];
            _materials[0] = value;
            _ownsMaterials = false;
        }
    }

    /// <summary>One for each sub-mesh; an empty slot draws nothing.</summary>
    public Material?[] sharedMaterials
    {
        get => (Material?[])_materials.Clone();
        set
        {
            value ??= [];
            if (value.Length != _materials.Length) _materials = new Material?[value.Length];
            value.CopyTo(_materials, 0);
            _ownsMaterials = false;
        }
    }

    public void GetSharedMaterials(List<Material?> materials)
    {
        materials.Clear();
        materials.AddRange(_materials);
    }

    /// <summary>The renderer's own copy in slot 0.</summary>
    public Material? material
    {
        get => Own().Length > 0 ? _materials[0] : null;
        set => sharedMaterial = value;
    }

    /// <summary>
    /// The first read copies the materials and installs the copies, so that later reads and the shared ones return them too;
    /// after an assignment the next read copies anew.
    /// </summary>
    public Material?[] materials
    {
        get => (Material?[])Own().Clone();
        set => sharedMaterials = value;
    }

    private protected ReadOnlySpan<Material?> Slots => _materials;

    /// <summary>For a renderer that has something to draw: who forgot the material, or found none of that name, would look for the fault elsewhere.</summary>
    internal void WarnWithoutMaterial()
    {
        if (_isWarned) return;
        foreach (Material? material in _materials)
            if (material != null) return;
        _isWarned = true;
        Debug.LogWarning($"'{gameObject.Path}' draws nothing: its {GetType().Name} has no material.");
    }

    Material?[] Own()
    {
        if (_ownsMaterials) return _materials;
        for (int i = 0; i < _materials.Length; i++)
            if (_materials[i] is { } source && source) _materials[i] = new Material(source);
        _ownsMaterials = true;
        return _materials;
    }
}

public enum ShadowCastingMode { Off = 0, On = 1, TwoSided = 2, ShadowsOnly = 3 }

public enum LightProbeUsage { Off = 0, BlendProbes = 1, UseProxyVolume = 2, CustomProvided = 4 }

public enum ReflectionProbeUsage { Off = 0, BlendProbes = 1, BlendProbesAndSkybox = 2, Simple = 3 }

public enum MotionVectorGenerationMode { Camera = 0, Object = 1, ForceNoMotion = 2 }
