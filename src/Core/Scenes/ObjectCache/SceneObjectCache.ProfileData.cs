/*
 * Holds the measured sizes, object counts and asset lists of a scene as plain public fields,
 * without any method that computes or checks them. The cache keeps a Memory of its own in
 * m_memory.
 */
using System.Collections.Generic;
using Engine;
using Morvek.Core;

namespace Morvek.Gfx;

partial class SceneObjectCache
{
    /// <summary>How much memory a scene needs, as measured by the tool that packed it.</summary>
    public sealed class ProfileData
    {
        public Memory memory;
        public LightmapMode lightmapMode;
        public int particleSystemCount, lightProbeCount, skinnedMeshRendererCount, meshRendererCount;
        public string? meshVertexFormats;
        public List<Dependent>? allDependencies, lightmaps, textures, meshes, materials, reflectProbes, skinnedMeshes;

        /// <summary>Bytes.</summary>
        public struct Memory
        {
            /// <summary>
            /// Nothing here ties total to the other fields, so a change to one does not reach it.
            /// </summary>
            public long total, textures, lightmaps, reflectProbes, lightProbes, meshes, staticBatchingMeshes, skinnedMeshes, others;
        }

        public struct Dependent
        {
            public string? assetPath;
            public AssetType type;
            public long memorySize;
        }
    }
}
