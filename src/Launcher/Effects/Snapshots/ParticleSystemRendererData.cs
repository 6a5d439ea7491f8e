/*
 * Records how a particle system's renderer is set up and applies that to another renderer.
 * CopyFrom packs the active vertex streams into a bit mask, and SetVertexStreams unpacks it, with
 * two ready lists for the common masks. ApplyTo writes the plain settings first, then the streams,
 * and last the sorting, where the particle system pool decides whether the recorded order or one
 * derived from the material is used.
 */
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core.Gfx;

/// <summary>How a particle system is drawn. The materials and the mesh are shared with the effect's template.</summary>
public sealed class ParticleSystemRendererData
{
    /// <summary>
    /// Written by CopyFrom. ApplyTo asks for at least 1 before it uses the recorded sorting, and a
    /// record that was never filled has 0.
    /// </summary>
    public const int Version = 3;
    /// <summary>Bit n stands for vertex stream n.</summary>
    public const int ParticleSystemVertexStreamMask_default = 27, ParticleSystemVertexStreamMask_withoutNormal = 25;

    /// <summary>
    /// The mask 27 is bits 0, 1, 3 and 4, and 25 is the same without bit 1. Clearing this bit
    /// therefore turns one into the other, as long as Normal is stream 1.
    /// </summary>
    const long NormalBit = 1L << (int)ParticleVertexStream.Normal;

    /// <summary>
    /// Shared by the renderers that use the common masks, so nothing may change them. Their
    /// contents have to match the two masks above.
    /// </summary>
    static readonly List<ParticleVertexStream>
        s_particleSystemVertexStreams_default = [ParticleVertexStream.Position, ParticleVertexStream.Normal, ParticleVertexStream.Color,
        ParticleVertexStream.UV],
        s_particleSystemVertexStreams_withoutNormal = [ParticleVertexStream.Position, ParticleVertexStream.Color, ParticleVertexStream.UV];

    public int version;
    public bool enabled;
    public ParticleAlignment alignment;
    public ParticleRenderMode renderMode;
    public ParticleSortMode sortMode;
    public float lengthScale, velocityScale, cameraVelocityScale, normalDirection;
    public ShadowCastingMode shadowCastingMode;
    public bool receiveShadows;
    public float shadowBias;
    public MotionVectorGenerationMode motionVectorGenerationMode;
    public float sortingFudge, minParticleSize, maxParticleSize;
    public Vector3 pivot, flip;
    public int maskInteraction;
    public Material? trailMaterial;
    /// <summary>
    /// Null until copied; ApplyTo then writes an empty array instead.
    /// </summary>
    public Material?[]? materials;
    public bool enableGPUInstancing, allowRoll;
    public Mesh? mesh;
    public int sortingLayerID, sortingOrder;
    /// <summary>Kept in stored records; nothing applies it.</summary>
    public bool disableActiveColorSpace;
    /// <summary>0 for the usual ones.</summary>
    public long vertexStreams;

    /// <summary>
    /// Without a renderer it gives false and leaves the record as it was.
    /// </summary>
    public bool CopyFrom(ParticleSystemRenderer? renderer)
    {
        if (renderer == null) return false;
        (version, enabled, alignment, renderMode, sortMode) = (Version, renderer.enabled, renderer.alignment, renderer.renderMode, renderer.sortMode);
        (lengthScale, velocityScale, cameraVelocityScale, normalDirection) =
            (renderer.lengthScale, renderer.velocityScale, renderer.cameraVelocityScale, renderer.normalDirection);
        (shadowCastingMode, receiveShadows, shadowBias, motionVectorGenerationMode) =
            (renderer.shadowCastingMode, renderer.receiveShadows, renderer.shadowBias, renderer.motionVectors);
        (sortingFudge, minParticleSize, maxParticleSize, pivot, flip) =
            (renderer.sortingFudge, renderer.minParticleSize, renderer.maxParticleSize, renderer.pivot, renderer.flip);
        (maskInteraction, trailMaterial, enableGPUInstancing, allowRoll) =
            (renderer.maskInteraction, renderer.trailMaterial, renderer.enableGPUInstancing, renderer.allowRoll);
        (mesh, sortingLayerID, sortingOrder, materials) = (renderer.mesh, renderer.sortingLayerID, renderer.sortingOrder, renderer.sharedMaterials);
        using GlobalBuffer<ParticleVertexStream> streams = GlobalBuffer<ParticleVertexStream>.Get();
        renderer.GetActiveVertexStreams(streams);
        // The loop only adds bits, so those of an earlier copy have to go first.
        vertexStreams = 0;
        // The long 1 matters: an int shift uses just five bits of the count, so stream 35 would
        // land on bit 3. A mask keeps neither order nor duplicates, so streams come back in rising
        // order.
        foreach (ParticleVertexStream stream in streams) vertexStreams |= 1L << (int)stream;
        return true;
    }

    public bool ApplyTo(ParticleSystemRenderer renderer)
    {
        (renderer.enabled, renderer.alignment, renderer.renderMode, renderer.sortMode) = (enabled, alignment, renderMode, sortMode);
        (renderer.lengthScale, renderer.velocityScale, renderer.cameraVelocityScale, renderer.normalDirection) =
            (lengthScale, velocityScale, cameraVelocityScale, normalDirection);
        (renderer.shadowCastingMode, renderer.receiveShadows, renderer.shadowBias, renderer.motionVectors) =
            (shadowCastingMode, receiveShadows, shadowBias, motionVectorGenerationMode);
        (renderer.sortingFudge, renderer.minParticleSize, renderer.maxParticleSize, renderer.pivot, renderer.flip) =
            (sortingFudge, minParticleSize, maxParticleSize, pivot, flip);
        (renderer.maskInteraction, renderer.trailMaterial, renderer.enableGPUInstancing, renderer.allowRoll) =
            (maskInteraction, trailMaterial, enableGPUInstancing, allowRoll);
        (renderer.mesh, renderer.sharedMaterials) = (mesh, materials ?? []);
        // Looks at the record's render mode, not the renderer's.
        SetVertexStreams(renderer);
        if (version >= 1) (renderer.sortingLayerID, renderer.sortingOrder) = (sortingLayerID, sortingOrder);
        // Without a valid pool, or with dynamic order off, the layer becomes 0 and the recorded
        // order stays. Otherwise the recorded layer stays and the order is the low 15 bits of the
        // first material's id, from 0 to 32767: an id of 40000 gives 7232. Without a first
        // material the recorded order stays as well.
        if (!VFXParticleSystemPool.valid || !VFXParticleSystemPool.sharedInstance!.dynamicSortingOrder) renderer.sortingLayerID = 0;
        // Systems of one material follow one another, so that they are drawn together.
        else if (materials is [{ } first, ..] && first != null) renderer.sortingOrder = first.instanceId & 0x7FFF;
        return true;
    }

    /// <summary>Only meshes have normals.</summary>
    void SetVertexStreams(ParticleSystemRenderer renderer)
    {
        bool isMesh = renderMode == ParticleRenderMode.Mesh;
        // Zero means the default 27. For a mesh it stays 27 and takes the first ready list; for
        // other modes the normal bit goes, which leaves 25 and the second list.
        long streams = vertexStreams != 0 ? vertexStreams : ParticleSystemVertexStreamMask_default;
        if (!isMesh) streams &= ~NormalBit;
        if (streams == ParticleSystemVertexStreamMask_default) renderer.SetActiveVertexStreams(s_particleSystemVertexStreams_default);
        else if (streams == ParticleSystemVertexStreamMask_withoutNormal) renderer.SetActiveVertexStreams(s_particleSystemVertexStreams_withoutNormal);
        else
        {
            using GlobalBuffer<ParticleVertexStream> list = GlobalBuffer<ParticleVertexStream>.Get();
            // Covers the 64 bits of the mask. The list is given back at the end of this block, so
            // the renderer has to be set inside it.
            for (int i = 0; i < 64; i++)
            {
                if ((streams >> i & 1) != 0) list.Add((ParticleVertexStream)i);
            }
            renderer.SetActiveVertexStreams(list);
        }
    }
}
