using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// A shader with values for its properties. What the card needs of them is worked out once and kept until something changes.
/// </summary>
public sealed class Material : EngineObject
{
    static int s_lastVersion;

    readonly Dictionary<int, MaterialValue> _values = [];
    readonly HashSet<string> _keywords = [];
    readonly Dictionary<string, string> _tags = [];
    Shader? _shader;
    int _queue = -1;

    /// <summary>The keywords for each pass of the shader, as of that version of the global ones.</summary>
    ulong[] _masks = [];
    int _masksVersion;

    /// <summary>For the material's own shader, and for one that replaces it: a model with a shadow is drawn with both in every frame.</summary>
    ShaderValues? _own, _replaced;
    ShaderValues _last = ShaderValues.None;

    public Material(Shader? shader)
    {
        _shader = shader;
        if (shader != null) name = shader.name;
    }

    public Material(Material source)
    {
        name = source.name + "(Clone)";
        (_shader, _queue, enableInstancing) = (source._shader, source._queue, source.enableInstancing);
        CopyPropertiesFrom(source);
        foreach (var (tag, value) in source._tags) _tags[tag] = value;
    }

    internal override EngineObject Duplicate() => new Material(this);

    /// <summary>A change keeps all values, keywords and tags, also those that the new shader lacks.</summary>
    public Shader? shader
    {
        get => _shader;
        set
        {
            _shader = value;
            Invalidate();
        }
    }

    /// <summary>Set to -1 it is the shader's own.</summary>
    public int renderQueue
    {
        get => _queue >= 0 ? _queue : _shader != null ? _shader.renderQueue : 2000;
        set => _queue = Math.Clamp(value, -1, 5000);
    }

    public int passCount => _shader != null ? _shader.passCount : 0;

    /// <summary>Kept for reports: equal meshes with equal materials are always drawn together.</summary>
    public bool enableInstancing { get; set; }

    public Color color { get => GetColor("_Color"); set => SetColor("_Color", value); }
    public Texture? mainTexture { get => GetTexture("_MainTex"); set => SetTexture("_MainTex", value); }
    public Vector2 mainTextureScale { get => GetTextureScale("_MainTex"); set => SetTextureScale("_MainTex", value); }
    public Vector2 mainTextureOffset { get => GetTextureOffset("_MainTex"); set => SetTextureOffset("_MainTex", value); }

    public string[] keywords
    {
        get => [.. _keywords];
        set
        {
            _keywords.Clear();
            _keywords.UnionWith(value);
            _masksVersion = 0;
        }
    }

    public void EnableKeyword(string keyword)
    {
        if (_keywords.Add(keyword)) _masksVersion = 0;
    }

    public void DisableKeyword(string keyword)
    {
        if (_keywords.Remove(keyword)) _masksVersion = 0;
    }

    public bool IsKeywordEnabled(string keyword) => _keywords.Contains(keyword);

    /// <summary>The material's own value of the tag, else the shader's, else the default. No shader has fall-backs to search.</summary>
    public string GetTag(string tag, bool searchFallbacks = false, string defaultValue = "")
    {
        if (_tags.TryGetValue(tag, out string? value)) return value;
        value = _shader != null ? _shader.GetTag(tag) : "";
        return value == "" ? defaultValue : value;
    }

    /// <summary>An empty value takes the override away.</summary>
    public void SetOverrideTag(string tag, string value)
    {
        if (string.IsNullOrEmpty(value)) _tags.Remove(tag);
        else _tags[tag] = value;
    }

    /// <summary>Takes over all values and keywords of another material.</summary>
    public void CopyPropertiesFrom(Material source)
    {
        if (ReferenceEquals(source, this)) return;
        _values.Clear();
        foreach (var (id, value) in source._values) _values[id] = value with { Matrix = (Matrix4x4[]?)value.Matrix?.Clone() };
        _keywords.Clear();
        _keywords.UnionWith(source._keywords);
        Invalidate();
    }

    /// <summary>Whether the shader lists the property.</summary>
    public bool HasProperty(int id) => _shader != null && _shader.Layout.IndexOf(id) >= 0;

    /// <summary>Integers and other numbers are one value, and so are colours and vectors.</summary>
    public float GetFloat(int id) => GetVector(id).x;
    public int GetInt(int id) => (int)GetVector(id).x;

    public Color GetColor(int id)
    {
        var value = GetVector(id);
        return new Color(value.x, value.y, value.z, value.w);
    }

    /// <summary>What was set, else the shader's default.</summary>
    public Vector4 GetVector(int id)
    {
        if (_values.TryGetValue(id, out var value) && value.HasVector) return value.Vector;
        int slot = _shader != null ? _shader.Layout.IndexOf(id) : -1;
        return slot >= 0 ? _shader!.Layout.Slots[slot].Default : default;
    }

    public Matrix4x4 GetMatrix(int id) => _values.TryGetValue(id, out var value) && value.Matrix != null ? value.Matrix[0] : default;

    public Texture? GetTexture(int id) => _values.TryGetValue(id, out var value) && value.Texture ? value.Texture : null;

    public Vector2 GetTextureScale(int id) =>
        _values.TryGetValue(id, out var value) ? new Vector2(value.ScaleOffset.x, value.ScaleOffset.y) : new Vector2(1, 1);
    public Vector2 GetTextureOffset(int id) => _values.TryGetValue(id, out var value) ? new Vector2(value.ScaleOffset.z, value.ScaleOffset.w) : default;

    public void SetFloat(int id, float value) => SetVector(id, new Vector4(value, 0, 0, 0));
    public void SetInt(int id, int value) => SetVector(id, new Vector4(value, 0, 0, 0));
    public void SetColor(int id, Color value) => SetVector(id, new Vector4(value.r, value.g, value.b, value.a));

    public void SetVector(int id, Vector4 value)
    {
        if (id < 1) return;
        value = value.Or(GetVector(id));
        ref var target = ref Require(id);
        if (target.HasVector && target.Vector == value) return;
        (target.Vector, target.HasVector) = (value, true);
        Invalidate();
    }

    public void SetMatrix(int id, Matrix4x4 value)
    {
        if (id < 1) return;
        ref var target = ref Require(id);
        target.Matrix ??= new Matrix4x4[1];
        target.Matrix[0] = value;
        Invalidate();
    }

    public void SetTexture(int id, Texture? value)
    {
        if (id < 1) return;
        ref var target = ref Require(id);
        if (target.HasTexture && ReferenceEquals(target.Texture, value)) return;
        (target.Texture, target.HasTexture) = (value, true);
        Invalidate();
    }

    public void SetTextureScale(int id, Vector2 value)
    {
        if (id < 1) return;
        value = value.Or(GetTextureScale(id));
        ref var target = ref Require(id).ScaleOffset;
        (target.x, target.y) = (value.x, value.y);
        Invalidate();
    }

    public void SetTextureOffset(int id, Vector2 value)
    {
        if (id < 1) return;
        value = value.Or(GetTextureOffset(id));
        ref var target = ref Require(id).ScaleOffset;
        (target.z, target.w) = (value.x, value.y);
        Invalidate();
    }

    ref MaterialValue Require(int id)
    {
        ref var value = ref CollectionsMarshal.GetValueRefOrAddDefault(_values, id, out bool exists);
        if (!exists) value = MaterialValue.Empty;
        return ref value;
    }

    public bool HasProperty(string name) => HasProperty(Shader.PropertyToID(name));
    public float GetFloat(string name) => GetFloat(Shader.PropertyToID(name));
    public int GetInt(string name) => GetInt(Shader.PropertyToID(name));
    public Vector4 GetVector(string name) => GetVector(Shader.PropertyToID(name));
    public Color GetColor(string name) => GetColor(Shader.PropertyToID(name));
    public Matrix4x4 GetMatrix(string name) => GetMatrix(Shader.PropertyToID(name));
    public Texture? GetTexture(string name) => GetTexture(Shader.PropertyToID(name));
    public Vector2 GetTextureScale(string name) => GetTextureScale(Shader.PropertyToID(name));
    public Vector2 GetTextureOffset(string name) => GetTextureOffset(Shader.PropertyToID(name));
    public void SetFloat(string name, float value) => SetFloat(Shader.PropertyToID(name), value);
    public void SetInt(string name, int value) => SetInt(Shader.PropertyToID(name), value);
    public void SetVector(string name, Vector4 value) => SetVector(Shader.PropertyToID(name), value);
    public void SetColor(string name, Color value) => SetColor(Shader.PropertyToID(name), value);
    public void SetMatrix(string name, Matrix4x4 value) => SetMatrix(Shader.PropertyToID(name), value);
    public void SetTexture(string name, Texture? value) => SetTexture(Shader.PropertyToID(name), value);
    public void SetTextureScale(string name, Vector2 value) => SetTextureScale(Shader.PropertyToID(name), value);
    public void SetTextureOffset(string name, Vector2 value) => SetTextureOffset(Shader.PropertyToID(name), value);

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
        if (ReferenceEquals(shader, _shader)) _last = _own ??= new ShaderValues();
        else _last = _replaced ??= new ShaderValues();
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
