using System;
using System.IO;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

public struct SkinnedMeshBones
{
    public byte[]? boneIds;
}

/// <summary>A skinned mesh, and the plain one that can be shown in its place.</summary>
public sealed class SkinnedMeshInfo
{
    public byte bonePaletteSize, boneNum, maxPaletteSize, maxVertexInfluences;
    public SkinnedMeshBones[]? bones;
    public SkinnedMeshRenderer? skinnedMeshRenderer;
    public MeshRenderer? staticMeshRenderer;
    /// <summary>Whether the plain mesh is shown.</summary>
    public bool enabled;

    /// <summary>Writes all fields but the renderers. A failure is logged.</summary>
    public void Save(BinaryWriter writer)
    {
        try
        {
            writer.Write([bonePaletteSize, boneNum, maxPaletteSize, maxVertexInfluences]);
            writer.Write(bones?.Length ?? 0);
            foreach (SkinnedMeshBones bone in bones ?? [])
            {
                writer.Write(checked((ushort)bone.boneIds!.Length));
                writer.Write(bone.boneIds);
            }
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
    }

    public SkinnedMeshInfo Clone() => new()
    {
        bonePaletteSize = bonePaletteSize, boneNum = boneNum, maxPaletteSize = maxPaletteSize, maxVertexInfluences = maxVertexInfluences,
        skinnedMeshRenderer = skinnedMeshRenderer, staticMeshRenderer = staticMeshRenderer,
        bones = bones is { Length: > 0 }
            ? Array.ConvertAll(bones, static bone => new SkinnedMeshBones { boneIds = bone.boneIds is { Length: > 0 } ? [.. bone.boneIds] : null })
            : null,
    };

    /// <summary>False when the plain mesh was asked for and there is none. A hidden model stays hidden.</summary>
    public bool EnableSMesh(bool enable)
    {
        Renderer? shown = enabled ? staticMeshRenderer : skinnedMeshRenderer;
        bool isShown = shown == null || shown.enabled;
        enabled = enable && skinnedMeshRenderer != null && staticMeshRenderer != null;
        if (skinnedMeshRenderer != null) skinnedMeshRenderer.enabled = isShown && !enabled;
        if (staticMeshRenderer != null) staticMeshRenderer.enabled = isShown && enabled;
        return enabled == enable;
    }
}
