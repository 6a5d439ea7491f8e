using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

sealed partial class Picture
{
    readonly List<SortKey> _keys = [];
    DrawItem[] _items = new DrawItem[256];
    int _itemCount;

    /// <summary>
    /// Asks all renderers in view for what they draw. The sky and meshes drawn by hand are no part of pictures with a
    /// replacement shader: they cast no shadows.
    /// </summary>
    internal void Collect()
    {
        foreach (ref readonly var place in CollectionsMarshal.AsSpan(_visible))
        {
            if (!place.Renderer) continue;
            try
            {
                place.Renderer.Collect(this, place);
            }
            catch (Exception failure)
            {
                Failures.ReportOnce(failure, place.Renderer, nameof(Renderer.Collect));
            }
        }
        if (_replacement is not null) return;
        MeshQueue.AddTo(this, _frustum);
        if (Camera!.clearFlags == CameraClearFlags.Skybox && RenderSettings.skybox != null) AddSky(RenderSettings.skybox);
    }

    /// <summary>One draw for each material; materials beyond the last sub-mesh draw that one again.</summary>
    internal void AddMesh(in VisibleRenderer place, Mesh mesh, int vertexInput, int firstSubMesh, ReadOnlySpan<Material?> materials)
    {
        if (vertexInput == 0 || mesh.subMeshCount == 0) return;
        for (int slot = 0; slot < materials.Length; slot++)
        {
            var subMesh = mesh.GetSubMesh(Math.Clamp(firstSubMesh + slot, 0, mesh.subMeshCount - 1));
            if (subMesh.indexCount == 0 || !TryAdd(place, slot, materials[slot], mesh.instanceId, out int index)) continue;
            ref var item = ref _items[index];
            item.VertexInput = vertexInput;
            item.Range = new DrawRange(subMesh.topology, mesh.indexFormat, subMesh.indexStart, subMesh.indexCount, subMesh.baseVertex);
            item.Mirrored = place.Matrix.determinant < 0;
        }
    }

    /// <summary>A mesh that <see cref="AddBones"/> places in the world; the pose of its own object has no part in that.</summary>
    internal void AddSkinnedMesh(VisibleRenderer place, Mesh mesh, int bones, bool isMirrored, ReadOnlySpan<Material?> materials)
    {
        int first = _itemCount;
        place.Matrix = Matrix4x4.identity;
        AddMesh(place, mesh, mesh.RequireInput(null), 0, materials);
        foreach (ref var item in _items.AsSpan(first, _itemCount - first))
        {
            (item.BoneOffset, item.Mirrored) = (bones, isMirrored);
            item.Features |= RendererFeatures.Skinned;
        }
    }

    /// <summary>Covers the whole target with one pass of a material, or with all of them (-1).</summary>
    internal void AddFullScreen(Material material, Texture? mainTexture, int pass)
    {
        var mesh = BuiltinMeshes.FullScreen;
        AddMesh(new VisibleRenderer { Matrix = Matrix4x4.identity }, mesh, mesh.RequireInput(null), 0, [material]);
        if (_itemCount == 0) return;
        _items[_itemCount - 1].MainTexture = mainTexture;
        _items[_itemCount - 1].OnlyPass = pass;
    }

    void AddSky(Material material)
    {
        int before = _itemCount;
        AddFullScreen(material, null, -1);
        if (_itemCount == before) return;
        _keys[^1] = SortKey.Sky(before);
        _isCovered = _items[before].Shader.Passes is [var pass, ..] && pass.Source.States[(int)PassState.TargetBlend].Read(material) == (int)BlendFactor.Zero;
    }

    /// <summary>A draw of the picture's own vertices.</summary>
    internal void AddWritten(in VisibleRenderer place, int slot, Material material, Texture? mainTexture, int start, int count)
    {
        if (!TryAdd(place, slot, material, 0, out int index)) return;
        ref var item = ref _items[index];
        item.IsWritten = true;
        item.Matrix = Matrix4x4.identity;
        item.MainTexture = mainTexture;
        item.Range = new DrawRange(MeshTopology.Triangles, IndexFormat.UInt32, start, count, 0);
    }

    /// <summary>Room for three rows of a matrix for each bone.</summary>
    internal Span<Vector4> AddBones(int count, out int offset) =>
        MemoryMarshal.Cast<byte, Vector4>(_uniforms.Add(count * SkinnedMeshRenderer.BoneSize, out offset));

    /// <summary>False for empty slots, and for what a replacement shader leaves out.</summary>
    bool TryAdd(in VisibleRenderer place, int slot, Material? material, int mesh, out int index)
    {
        index = 0;
        if (material == null || (_replacement is not null && material.GetTag(_replacementTag) != _replacementValue)) return false;
        if (_itemCount == _items.Length) Array.Resize(ref _items, _itemCount * 2);
        index = _itemCount++;
        var renderer = place.Renderer;
        ref var item = ref _items[index];
        item = new DrawItem
        {
            Renderer = renderer, Slot = slot, Material = material,
            Shader = _replacement is not null ? _replacement : material.shader != null ? material.shader : ErrorShader.Get(),
            Matrix = place.Matrix, Lights = _lights.Choose(place.Bounds, place.Layer), Lightmap = -1, OnlyPass = -1,
        };
        item.Features = _lights.Sets[item.Lights].Feature;
        if (renderer is not null && LightmapSettings.Find(renderer.lightmapIndex) != null)
        {
            item.Lightmap = (short)renderer.lightmapIndex;
            item.LightmapScaleOffset = renderer.lightmapScaleOffset;
            item.Features |= RendererFeatures.Lightmap;
        }
        _keys.Add(KeyOf(index, place, material, mesh));
        return true;
    }

    SortKey KeyOf(int item, in VisibleRenderer place, Material material, int mesh)
    {
        // What is drawn without a camera, as the UI over the picture, comes in its order already.
        if (Camera is null) return SortKey.Of(item, 0, 0, 0, 0, 0, 0, 0);
        float distance = DistanceTo(place.Bounds.center);
        return place.Renderer switch
        {
            null => SortKey.Of(item, material.renderQueue, 0, 0, distance, 0, material.instanceId, mesh),
            CanvasRenderer canvas => canvas.KeyOf(item, distance),
            { } renderer => SortKey.Of(item, material.renderQueue, SortingLayer.ValueOf(renderer.sortingLayerID), renderer.sortingOrder,
                distance + renderer.SortingShift, renderer.instanceId, material.instanceId, mesh),
        };
    }

    /// <summary>Parallel views sort by depth, others by the way to the eye.</summary>
    internal float DistanceTo(Vector3 point) => _projection.m33 == 1
        ? -(_view.m20 * point.x + _view.m21 * point.y + _view.m22 * point.z + _view.m23)
        : (point - _eye).magnitude;
}
