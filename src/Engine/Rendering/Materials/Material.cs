using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>A shader with values for its properties.</summary>
public sealed partial class Material : EngineObject
{
    readonly Dictionary<int, MaterialValue> _values = [];
    readonly HashSet<string> _keywords = [];
    readonly Dictionary<string, string> _tags = [];
    Shader? _shader;
    int _queue = -1;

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
}
