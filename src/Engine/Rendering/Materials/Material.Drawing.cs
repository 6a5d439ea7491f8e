using System;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>What the renderer needs of a material, worked out once and kept until something changes.</summary>
public sealed partial class Material
{
    static int s_lastVersion;

    float[] _block = [];
    int[] _textures = [];
    ulong[] _masks = [];
    int _builtVersion, _masksVersion;
    Shader? _builtFor;

    /// <summary>Another number after every change of a value; no two materials share one.</summary>
    internal int Version { get; private set; } = ++s_lastVersion;

    /// <summary>The uniform data that holds the block already, and where; for the picture being made.</summary>
    internal int PlacedIn, Place;

    /// <summary>Whether it has values that the shader of the last <see cref="BlockFor"/> does not list.</summary>
    internal bool HasOthers { get; private set; }

    void Invalidate()
    {
        Version = ++s_lastVersion;
        _masksVersion = 0;
    }

    /// <summary>The values for the block of uniforms that a shader declares: its own, or one that replaces it.</summary>
    internal ReadOnlySpan<byte> BlockFor(Shader shader)
    {
        var layout = shader.Layout;
        if (_builtVersion != Version || !ReferenceEquals(_builtFor, shader))
        {
            if (_block.Length != layout.Length) _block = new float[layout.Length];
            if (_textures.Length != layout.Slots.Length) _textures = new int[layout.Slots.Length];
            foreach (var slot in layout.Slots) Build(slot);
            HasOthers = false;
            foreach (int id in _values.Keys) HasOthers |= layout.IndexOf(id) < 0;
            (_builtVersion, _builtFor) = (Version, shader);
        }
        for (int i = 0; i < _textures.Length; i++)
            if (layout.Slots[i].Kind == ShaderPropertyKind.Texture) RefreshTexture(i, layout.Slots[i]);
        return MemoryMarshal.AsBytes<float>(_block);
    }

    /// <summary>The device's texture for a place in the layout, as of the last <see cref="BlockFor"/>.</summary>
    internal int TextureAt(int slot) => _textures[slot];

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
        else if (type != UniformType.Matrix && value.HasVector) count = Fill(floats, MemoryMarshal.Cast<Vector4, float>(new ReadOnlySpan<Vector4>(in value.Vector)));
        return count > 0;
    }

    static int Fill(Span<float> target, ReadOnlySpan<float> source)
    {
        source.CopyTo(target);
        return source.Length;
    }

    void Build(in PropertySlot slot)
    {
        var vector = GetVector(slot.Id);
        if (slot.Kind is ShaderPropertyKind.Float or ShaderPropertyKind.Range)
        {
            _block[slot.Offset] = vector.x;
            return;
        }
        if (slot.Kind == ShaderPropertyKind.Texture) vector = _values.TryGetValue(slot.Id, out var value) ? value.ScaleOffset : new Vector4(1, 1, 0, 0);
        MemoryMarshal.Write(MemoryMarshal.AsBytes(_block.AsSpan(slot.Offset, 4)), vector);
    }

    /// <summary>Textures change by themselves: they may be made anew, resized or destroyed.</summary>
    void RefreshTexture(int index, in PropertySlot slot)
    {
        Texture? texture = GetTexture(slot.Id);
        if (texture == null) texture = slot.IsCube ? Cubemap.White : DefaultTexture(slot.DefaultTexture);
        _textures[index] = texture.DeviceId;
        var size = new Vector4(1f / texture.width, 1f / texture.height, texture.width, texture.height);
        MemoryMarshal.Write(MemoryMarshal.AsBytes(_block.AsSpan(slot.TexelSize, 4)), size);
    }

    static Texture2D DefaultTexture(string name) => name switch
    {
        "black" => Texture2D.black,
        "gray" => Texture2D.Gray,
        "normal" => Texture2D.Normal,
        _ => Texture2D.white,
    };
}
