using System;

namespace Engine;

/// <summary>A shader with values for its properties.</summary>
public sealed partial class Material : EngineObject
{
    public Material(Shader? shader) => throw new NotImplementedException();
    public Material(Material source) => throw new NotImplementedException();

    /// <summary>A change keeps all values, keywords and tags, also those that the new shader lacks.</summary>
    public Shader? shader { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    /// <summary>-1 takes the shader's own.</summary>
    public int renderQueue { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public int passCount => throw new NotImplementedException();
    public bool enableInstancing { get; set; }
    public string[] keywords { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Color color { get => GetColor("_Color"); set => SetColor("_Color", value); }
    public Texture? mainTexture { get => GetTexture("_MainTex"); set => SetTexture("_MainTex", value); }
    public Vector2 mainTextureScale { get => GetTextureScale("_MainTex"); set => SetTextureScale("_MainTex", value); }
    public Vector2 mainTextureOffset { get => GetTextureOffset("_MainTex"); set => SetTextureOffset("_MainTex", value); }

    public void EnableKeyword(string keyword) => throw new NotImplementedException();
    public void DisableKeyword(string keyword) => throw new NotImplementedException();
    public bool IsKeywordEnabled(string keyword) => throw new NotImplementedException();

    /// <summary>The material's own value of the tag, else the shader's, else the fall-back.</summary>
    public string GetTag(string tag, bool fallbacks = false, string fallback = "") => throw new NotImplementedException();
    /// <summary>An empty value takes the override away.</summary>
    public void SetOverrideTag(string tag, string value) => throw new NotImplementedException();

    public void CopyPropertiesFrom(Material source) => throw new NotImplementedException();
}
