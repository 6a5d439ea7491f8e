/*
 * Plays the batches that Build prepared to the graphics device. Draw binds the camera once, then
 * for each batch the objects, lights and bones by their offsets, and makes one device draw for
 * each pass after Apply has set program, state and material. Clear is a separate step that belongs
 * before Draw, which would otherwise be wiped, and after Collect, which finds out whether the sky
 * covers the picture.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

sealed partial class Picture
{
    int _program;

    internal void Clear(CameraClearFlags flags, Color background)
    {
        SetTarget();
        // A sky whose first pass keeps nothing of the target makes clearing the color needless;
        // without such a sky the background color shows.
        bool color = flags == CameraClearFlags.SolidColor || (flags == CameraClearFlags.Skybox && !_isCovered);
        if (flags != CameraClearFlags.Nothing) Graphics.Device.Clear(color, true, background, 1);
    }

    void SetTarget()
    {
        Graphics.Device.SetTarget(_target != null ? _target.RequireTarget() : 0);
        if (_target != null) _target.MarkDrawn();
    }

    internal void Draw()
    {
        SetTarget();
        var device = Graphics.Device;
        var recorder = device is HeadlessGraphicsDevice { IsRecording: true } recording ? recording : null;
        device.SetUniforms(UniformBlock.Camera, _cameraOffset, Unsafe.SizeOf<CameraBlock>());
        // Another picture may have set its own program since, so the first batch must set one
        // again.
        _program = 0;
        foreach (ref readonly var batch in CollectionsMarshal.AsSpan(_batches))
        {
            // The first item speaks for the whole batch, as Matches let in only draws with equal
            // material, lights and features.
            ref var item = ref _items[_keys[batch.FirstItem].Item];
            device.SetUniforms(UniformBlock.Objects, batch.ObjectOffset, ObjectBlock.Size);
            device.SetUniforms(UniformBlock.Lights, _lightOffsets[item.Lights], Unsafe.SizeOf<LightBlock>());
            // Matches refuses skinned draws, so this batch has a single item and one bone offset
            // is enough.
            if ((item.Features & RendererFeatures.Skinned) != 0)
                device.SetUniforms(UniformBlock.Bones, item.BoneOffset, SkinnedMeshRenderer.MostBones * SkinnedMeshRenderer.BoneSize);
            var passes = item.Shader.Passes.Length > 0 ? item.Shader.Passes : ErrorShader.Get().Passes;
            foreach (var pass in passes)
            {
                if (item.OnlyPass >= 0 && item.OnlyPass != pass.Index) continue;
                var variant = pass.GetVariant(item.Material.MaskFor(pass), item.Features);
                // A variant without a program gives way to the error shader with the same
                // features; if that has none either, the pass is skipped.
                if (variant.Program == null) variant = ErrorShader.Get().Passes[0].GetVariant(0, item.Features);
                if (variant.Program == null) continue;
                Apply(device, variant, item, batch.MaterialOffset);
                device.Draw(item.IsWritten ? _stream.Input : item.VertexInput, batch.Range, batch.Instances);
                if (recorder != null) Record(recorder, batch, variant);
            }
        }
    }

    void Apply(IGraphicsDevice device, ShaderVariant variant, in DrawItem item, int materialOffset)
    {
        // Neighbouring batches with one program set it only once.
        if (variant.Program!.Id != _program) device.SetProgram(_program = variant.Program.Id);
        device.SetState(StateOf(variant.Pass, item));
        int size = variant.Pass.Shader.Layout.Length * 4;
        if (size > 0) device.SetUniforms(UniformBlock.Material, materialOffset, size);
        variant.Fill(device, item);
    }

    static DrawState StateOf(ShaderPass pass, in DrawItem item)
    {
        // States are read through the material, so two materials of one shader can differ in them.
        // Mirrored goes along because a negative determinant turns the winding of triangles
        // around, which matters for culling.
        var (states, material) = (pass.Source.States, item.Material);
        return new DrawState(
            (BlendFactor)states[(int)PassState.SourceBlend].Read(material), (BlendFactor)states[(int)PassState.TargetBlend].Read(material),
            (CompareFunction)states[(int)PassState.DepthTest].Read(material), (CullMode)states[(int)PassState.Cull].Read(material),
            states[(int)PassState.DepthWrite].Read(material) != 0, (byte)states[(int)PassState.ColorMask].Read(material),
            states[(int)PassState.DepthClamp].Read(material) != 0, item.Mirrored);
    }

    void Record(HeadlessGraphicsDevice recorder, in DrawBatch batch, ShaderVariant variant)
    {
        // Writes one record for each item rather than each device draw: a batch of 3 items with 2
        // passes gives 6. The pass is that of the variant really drawn, which may be the error
        // shader's.
        for (int i = batch.FirstItem; i < batch.FirstItem + batch.ItemCount; i++)
        {
            ref readonly var item = ref _items[_keys[i].Item];
            var pass = variant.Pass;
            recorder.Record(new DrawRecord(Camera, _target, item.Renderer, item.Slot, item.Material, pass.Shader, pass.Index, variant.Keywords));
        }
    }
}
