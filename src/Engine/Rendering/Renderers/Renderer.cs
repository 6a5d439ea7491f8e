using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Base of everything that cameras see.</summary>
public abstract partial class Renderer : Component
{
    public bool enabled { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public bool isVisible => throw new NotImplementedException();

    /// <summary>The box around what is drawn, in the world; can be overridden.</summary>
    public Bounds bounds { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Bounds localBounds { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public void ResetBounds() => throw new NotImplementedException();
    public void ResetLocalBounds() => throw new NotImplementedException();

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
    public bool isPartOfStaticBatch => throw new NotImplementedException();

    public Matrix4x4 localToWorldMatrix => transform.localToWorldMatrix;
    public Matrix4x4 worldToLocalMatrix => transform.worldToLocalMatrix;

    /// <summary>The material of slot 0 as it was assigned.</summary>
    public Material? sharedMaterial { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Material?[] sharedMaterials { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public void GetSharedMaterials(List<Material?> materials) => throw new NotImplementedException();

    /// <summary>The first read copies the materials and installs the copies; later reads return the same ones.</summary>
    public Material? material { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Material?[] materials { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
}
