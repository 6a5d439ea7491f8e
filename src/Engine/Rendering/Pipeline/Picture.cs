using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// One picture in the making: <see cref="Cull"/> finds what is in view, <see cref="Collect"/> asks it for its draws, <see cref="Build"/>
/// sorts and joins them, and <see cref="Draw"/> hands them to the card. The objects are reused, one for each picture that is made inside another.
/// </summary>
sealed class Picture
{
    /// <summary>Ranges of one draw call; the device keeps lists of them on its stack.</summary>
    const int MostRanges = 256;

    static readonly int s_mainTexture = Shader.PropertyToID("_MainTex");
    static readonly Stack<Picture> s_free = new();
    static int s_open;

    // The view.
    Matrix4x4 _view, _projection;
    Vector3 _eye;
    Vector2Int _size;
    Frustum _frustum;
    RenderTexture? _target;
    Shader? _replacement;
    string _replacementTag = "", _replacementValue = "";

    // What is in it.
    readonly List<VisibleRenderer> _visible = [];
    readonly LightSelector _lights = new();
    DrawItem[] _items = new DrawItem[256];
    int _itemCount;
    readonly List<SortKey> _keys = [];
    /// <summary>The sky hides what was in the target before, which need not be cleared then: that takes as long as drawing some of the scene.</summary>
    bool _isCovered;

    // What the card gets.
    readonly List<DrawBatch> _batches = [];
    readonly List<DrawRange> _ranges = [];
    readonly UniformData _uniforms = new();
    readonly StreamMesh _stream = new();
    readonly List<int> _lightOffsets = [];
    int _cameraOffset;
    int _program;

    internal GeometryWriter Writer { get; }
    internal Camera? Camera { get; private set; }

    Picture() => Writer = new GeometryWriter(this);

    /// <summary>Whether one is being made at this moment.</summary>
    internal static bool IsAnyOpen => s_open > 0;

    internal static Picture Take()
    {
        s_open++;
        return s_free.TryPop(out var picture) ? picture : new Picture();
    }

    /// <summary>Everything in view is drawn with this shader when its value of the tag is the shader's own, else not at all.</summary>
    internal void Replace(Shader shader, string tag) => (_replacement, _replacementTag, _replacementValue) = (shader, tag, shader.GetTag(tag));

    internal void SetView(in Matrix4x4 view, in Matrix4x4 projection, Vector3 eye, RenderTexture? target)
    {
        (_view, _projection, _eye, _target) = (view, projection, eye, target);
        _size = ScenePicture.SizeOf(target);
        _frustum = Frustum.Of(projection * view);
        // What the card does not cut off at the near plane is in view from the eye on.
        if (_replacement is { ClampsDepth: true }) _frustum.Near = view.GetRow(2) * -1;
        _lights.Begin();
    }

    /// <summary>Finds the renderers that the camera has in view.</summary>
    internal void Cull(Camera camera)
    {
        Camera = camera;
        int mask = camera.cullingMask;
        _visible.Clear();
        VisibleRenderer found = default;
        foreach (var renderer in Renderer.Active)
        {
            found.Layer = renderer.gameObject.layer;
            if ((mask >> found.Layer & 1) == 0) continue;
            if (renderer.shadowCastingMode == ShadowCastingMode.ShadowsOnly && _replacement is null) continue;
            if (!IsInView(renderer, camera, ref found)) continue;
            found.Renderer = renderer;
            renderer.MarkSeen();
            _visible.Add(found);
        }
    }

    /// <summary>A renderer whose bounds cannot be computed stays out of the picture; all others are drawn.</summary>
    bool IsInView(Renderer renderer, Camera camera, ref VisibleRenderer found)
    {
        try
        {
            renderer.GetPlace(out found.Matrix, out found.Bounds);
            return _frustum.Touches(found.Bounds) && renderer.IsSeenBy(camera);
        }
        catch (Exception failure)
        {
            Failures.ReportOnce(failure, renderer, nameof(Renderer.bounds));
            return false;
        }
    }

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
    internal void AddMesh(
        in VisibleRenderer place, Mesh mesh, int vertexInput, int firstSubMesh, ReadOnlySpan<Material?> materials, int lastSubMesh = int.MaxValue)
    {
        if (vertexInput == 0 || mesh.subMeshCount == 0) return;
        place.Renderer?.WarnWithoutMaterial();
        lastSubMesh = Math.Min(lastSubMesh, mesh.subMeshCount - 1);
        for (int slot = 0; slot < materials.Length; slot++)
        {
            var subMesh = mesh.GetSubMesh(Math.Clamp(firstSubMesh + slot, 0, lastSubMesh));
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

    /// <summary>Sorts the draws, joins neighbours that can share one, and sends their data to the device.</summary>
    internal void Build()
    {
        var keys = CollectionsMarshal.AsSpan(_keys);
        keys.Sort();
        _cameraOffset = _uniforms.Add(new CameraBlock(_view, _projection, _eye, _size));
        _lightOffsets.Clear();
        foreach (ref readonly var set in _lights.Sets) _lightOffsets.Add(_uniforms.Add(set));

        _stream.Begin(Writer);
        for (int first = 0; first < keys.Length;) first += AddBatch(keys[first..], first);
        _stream.Upload();
        Graphics.Device.FillUniforms(_uniforms.Bytes);
    }

    /// <summary>Takes as many of the next draws as fit together; returns how many.</summary>
    int AddBatch(ReadOnlySpan<SortKey> keys, int first)
    {
        ref var head = ref _items[keys[0].Item];
        var batch = new DrawBatch { FirstItem = first, ItemCount = 1, Instances = 1, FirstRange = _ranges.Count, RangeCount = 1 };
        _ranges.Add(head.IsWritten ? _stream.Append(head.Range) : head.Range);
        bool instanced = true;
        for (; batch.ItemCount < keys.Length && batch.Instances < ObjectBlock.MostObjects && batch.RangeCount < MostRanges; batch.ItemCount++)
        {
            ref readonly var next = ref _items[keys[batch.ItemCount].Item];
            if (next.IsWritten != head.IsWritten || !head.Matches(next)) break;
            if (head.IsWritten) Lengthen(_stream.Append(next.Range).Count);
            else if (instanced && next.Range == head.Range) batch.Instances++;
            else if (batch.Instances == 1 && next.Matrix == head.Matrix && next.LightmapScaleOffset == head.LightmapScaleOffset)
            {
                instanced = false;
                if (Continues(_ranges[^1], next.Range)) Lengthen(next.Range.Count);
                else
                {
                    _ranges.Add(next.Range);
                    batch.RangeCount++;
                }
            }
            else break;
        }
        batch.MaterialOffset = AddMaterial(head);
        AddObjects(keys[..batch.Instances], ref batch);
        _batches.Add(batch);
        return batch.ItemCount;
    }

    void Lengthen(int count) => _ranges[^1] = _ranges[^1] with { Count = _ranges[^1].Count + count };

    /// <summary>Whether both can be one range; strips would be joined by a line.</summary>
    static bool Continues(in DrawRange range, in DrawRange next) =>
        range.Topology != MeshTopology.LineStrip && next.Start == range.Start + range.Count && next.BaseVertex == range.BaseVertex;

    void AddObjects(ReadOnlySpan<SortKey> keys, ref DrawBatch batch)
    {
        var objects = MemoryMarshal.Cast<byte, ObjectBlock>(_uniforms.Add(keys.Length * Unsafe.SizeOf<ObjectBlock>(), out batch.ObjectOffset));
        for (int i = 0; i < keys.Length; i++)
        {
            ref readonly var item = ref _items[keys[i].Item];
            objects[i] = new ObjectBlock(item.Matrix, item.LightmapScaleOffset);
        }
    }

    /// <summary>The material's values, once per picture unless another texture stands in for its own.</summary>
    int AddMaterial(in DrawItem item)
    {
        var block = item.Material.BlockFor(item.Shader);
        if (block.Length == 0) return 0;
        if (item.MainTexture == null)
        {
            if (item.Material.PlacedIn != _uniforms.Serial) (item.Material.PlacedIn, item.Material.Place) = (_uniforms.Serial, _uniforms.Add(block));
            return item.Material.Place;
        }
        int offset = _uniforms.Add(block), slot = item.Shader.Layout.IndexOf(s_mainTexture);
        if (slot < 0) return offset;
        var size = new Vector4(1f / item.MainTexture.width, 1f / item.MainTexture.height, item.MainTexture.width, item.MainTexture.height);
        MemoryMarshal.Write(_uniforms.At(offset + item.Shader.Layout.Slots[slot].TexelSize * 4, 16), size);
        return offset;
    }

    internal void Clear(CameraClearFlags flags, Color background)
    {
        SetTarget();
        bool color = flags == CameraClearFlags.SolidColor || (flags == CameraClearFlags.Skybox && !_isCovered);
        if (flags != CameraClearFlags.Nothing) Graphics.Device.Clear(color, true, background, 1);
    }

    void SetTarget() => Graphics.Device.SetTarget(ScenePicture.Open(_target));

    internal void Draw()
    {
        SetTarget();
        var device = Graphics.Device;
        var recorder = device is HeadlessGraphicsDevice { IsRecording: true } recording ? recording : null;
        device.SetUniforms(UniformBlock.Camera, _cameraOffset, Unsafe.SizeOf<CameraBlock>());
        _program = 0;
        var ranges = CollectionsMarshal.AsSpan(_ranges);
        foreach (ref readonly var batch in CollectionsMarshal.AsSpan(_batches))
        {
            ref var item = ref _items[_keys[batch.FirstItem].Item];
            device.SetUniforms(UniformBlock.Objects, batch.ObjectOffset, ObjectBlock.Size);
            device.SetUniforms(UniformBlock.Lights, _lightOffsets[item.Lights], Unsafe.SizeOf<LightBlock>());
            if ((item.Features & RendererFeatures.Skinned) != 0)
                device.SetUniforms(UniformBlock.Bones, item.BoneOffset, SkinnedMeshRenderer.MostBones * SkinnedMeshRenderer.BoneSize);
            var passes = item.Shader.Passes.Length > 0 ? item.Shader.Passes : ErrorShader.Get().Passes;
            foreach (var pass in passes)
            {
                if (item.OnlyPass >= 0 && item.OnlyPass != pass.Index) continue;
                var variant = pass.GetVariant(item.Material.MaskFor(pass), item.Features);
                if (variant.Program == null) variant = ErrorShader.Get().Passes[0].GetVariant(0, item.Features);
                if (variant.Program == null) continue;
                Apply(device, variant, item, batch.MaterialOffset);
                device.Draw(item.IsWritten ? _stream.Input : item.VertexInput, ranges.Slice(batch.FirstRange, batch.RangeCount), batch.Instances);
                if (recorder != null) Record(recorder, batch, variant);
            }
        }
    }

    void Apply(IGraphicsDevice device, ShaderVariant variant, in DrawItem item, int materialOffset)
    {
        if (variant.Program!.Id != _program) device.SetProgram(_program = variant.Program.Id);
        device.SetState(StateOf(variant.Pass, item));
        int size = variant.Pass.Shader.Layout.Length * 4;
        if (size > 0) device.SetUniforms(UniformBlock.Material, materialOffset, size);
        variant.Fill(device, item);
    }

    static DrawState StateOf(ShaderPass pass, in DrawItem item)
    {
        var (states, material) = (pass.Source.States, item.Material);
        return new DrawState(
            (BlendFactor)states[(int)PassState.SourceBlend].Read(material), (BlendFactor)states[(int)PassState.TargetBlend].Read(material),
            (CompareFunction)states[(int)PassState.DepthTest].Read(material), (CullMode)states[(int)PassState.Cull].Read(material),
            states[(int)PassState.DepthWrite].Read(material) != 0, (byte)states[(int)PassState.ColorMask].Read(material),
            states[(int)PassState.DepthClamp].Read(material) != 0, item.Mirrored);
    }

    void Record(HeadlessGraphicsDevice recorder, in DrawBatch batch, ShaderVariant variant)
    {
        for (int i = batch.FirstItem; i < batch.FirstItem + batch.ItemCount; i++)
        {
            ref readonly var item = ref _items[_keys[i].Item];
            var pass = variant.Pass;
            recorder.Record(new DrawRecord(Camera, _target, item.Renderer, item.Slot, item.Material, pass.Shader, pass.Index, variant.Keywords));
        }
    }

    internal void Return()
    {
        _visible.Clear();
        _keys.Clear();
        Array.Clear(_items, 0, _itemCount);
        _itemCount = 0;
        _batches.Clear();
        _ranges.Clear();
        Writer.Clear();
        _uniforms.Clear();
        (Camera, _replacement, _target, _isCovered) = (null, null, null, false);
        s_free.Push(this);
        s_open--;
    }
}
