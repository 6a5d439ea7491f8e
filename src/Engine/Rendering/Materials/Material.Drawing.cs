using System;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>What the renderer needs of a material, worked out once and kept until something changes.</summary>
public sealed partial class Material
{
    static int s_lastVersion;

    ulong[] _masks = [];
    int _masksVersion;
    /// <summary>For the material's own shader, and for one that replaces it: a model with a shadow is drawn with both in every frame.</summary>
    ShaderValues? _own, _replaced;
    ShaderValues _last = ShaderValues.None;

    /// <summary>Another number after every change of a value; no two materials share one.</summary>
    internal int Version { get; private set; } = ++s_lastVersion;

    /// <summary>The uniform data that holds the block already, and where; for the picture being made.</summary>
    internal int PlacedIn, Place;

    /// <summary>Whether it has values that the shader of the last <see cref="BlockFor"/> does not list.</summary>
    internal bool HasOthers => _last.HasOthers;

    void Invalidate()
    {
        Version = ++s_lastVersion;
        _masksVersion = 0;
    }

    /// <summary>The values for the block of uniforms that a shader declares: its own, or one that replaces it.</summary>
    internal ReadOnlySpan<byte> BlockFor(Shader shader)
    {
        _last = ReferenceEquals(shader, _shader) ? _own ??= new ShaderValues() : _replaced ??= new ShaderValues();
        if (_last.Version != Version || !ReferenceEquals(_last.Shader, shader)) Build(_last, shader);
        var slots = shader.Layout.Slots;
        for (int i = 0; i < slots.Length; i++)
            if (slots[i].Kind == ShaderPropertyKind.Texture) RefreshTexture(i, slots[i]);
        return MemoryMarshal.AsBytes<float>(_last.Block);
    }

    /// <summary>The device's texture for a place in the layout, as of the last <see cref="BlockFor"/>.</summary>
    internal int TextureAt(int slot) => _last.Textures[slot];

    /// <summary>The keywords that a pass sees with this material.</summary>
    internal ulong MaskFor(ShaderPass pass)
    {
        if (!ReferenceEquals(pass.Shader, _shader)) return pass.MaskOf(_keywords);
        if (_masksVersion != GlobalKeywords.Version)
        {
            var passes = _shader!.Passes;
            if (_masks.Length != passes.Length) _masks = new ulong[passes.Length];
            for (int i = 0; i < passes.Length; i++) _masks[i] = passes[i].MaskOf(_keywords);
            _masksVersion = GlobalKeywords.Version;
        }
        return _masks[pass.Index];
    }

    /// <summary>A value for a uniform that the shader does not list; false leaves it to the global values.</summary>
    internal bool TryGetOwn(int id, UniformType type, Span<float> floats, out int count, out Texture? texture)
    {
        (count, texture) = (0, null);
        if (!_values.TryGetValue(id, out var value)) return false;
        if (type == UniformType.Texture)
        {
            texture = value.Texture;
            return value.HasTexture;
        }
        if (type == UniformType.Matrix && value.Matrix != null) count = Fill(floats, MemoryMarshal.Cast<Matrix4x4, float>(value.Matrix));
        else if (type != UniformType.Matrix && value.HasVector)
            count = Fill(floats, MemoryMarshal.Cast<Vector4, float>(new ReadOnlySpan<Vector4>(in value.Vector)));
        return count > 0;
    }

    static int Fill(Span<float> target, ReadOnlySpan<float> source)
    {
        source.CopyTo(target);
        return source.Length;
    }

    void Build(ShaderValues values, Shader shader)
    {
        var layout = shader.Layout;
        if (values.Block.Length != layout.Length) values.Block = new float[layout.Length];
        if (values.Textures.Length != layout.Slots.Length) values.Textures = new int[layout.Slots.Length];
        foreach (var slot in layout.Slots) Write(slot, values.Block);
        values.HasOthers = false;
        foreach (int id in _values.Keys) values.HasOthers |= layout.IndexOf(id) < 0;
        (values.Version, values.Shader) = (Version, shader);
    }

    void Write(in PropertySlot slot, float[] block)
    {
        var vector = GetVector(slot.Id);
        if (slot.Kind is ShaderPropertyKind.Float or ShaderPropertyKind.Range)
        {
            block[slot.Offset] = vector.x;
            return;
        }
        if (slot.Kind == ShaderPropertyKind.Texture) vector = _values.TryGetValue(slot.Id, out var value) ? value.ScaleOffset : new Vector4(1, 1, 0, 0);
        MemoryMarshal.Write(MemoryMarshal.AsBytes(block.AsSpan(slot.Offset, 4)), vector);
    }

    /// <summary>Textures change by themselves: they may be made anew, resized or destroyed.</summary>
    void RefreshTexture(int index, in PropertySlot slot)
    {
        Texture? texture = GetTexture(slot.Id);
        int id = texture == null ? 0 : texture.DeviceId;
        if (id == 0)
        {
            texture = slot.IsCube ? Cubemap.White : DefaultTexture(slot.DefaultTexture);
            id = texture.DeviceId;
        }
        _last.Textures[index] = id;
        var size = new Vector4(1f / texture!.width, 1f / texture.height, texture.width, texture.height);
        MemoryMarshal.Write(MemoryMarshal.AsBytes(_last.Block.AsSpan(slot.TexelSize, 4)), size);
    }

    static Texture2D DefaultTexture(string name) => name switch
    {
        "black" => Texture2D.black,
        "gray" => Texture2D.Gray,
        "normal" => Texture2D.Normal,
        _ => Texture2D.white,
    };

    /// <summary>What one shader's block of uniforms holds for this material.</summary>
    sealed class ShaderValues
    {
        internal static readonly ShaderValues None = new();
        internal float[] Block = [];
        internal int[] Textures = [];
        internal int Version;
        internal Shader? Shader;
        internal bool HasOthers;
    }
}
