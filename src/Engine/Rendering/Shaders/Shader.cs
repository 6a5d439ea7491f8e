/*
 * Makes a parsed ShaderSource into a shader object and gives access to the global shader values.
 * The constructor lays out the properties, makes a ShaderPass for each parsed pass, logs the parse
 * errors and registers the shader. A source with errors still gives an object, but its Passes are
 * then empty, so that callers find nothing to draw with. The static setters touch no instance;
 * they write to GlobalValues and GlobalKeywords.
 */
using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>A program for surfaces, with its properties, tags and passes.</summary>
public sealed class Shader : EngineObject
{
    readonly ShaderSource _source;
    readonly ShaderPass[] _passes;

    internal Shader(ShaderSource source)
    {
        _source = source;
        name = source.Name;
        // Set before the passes are made, because they are handed this unfinished shader.
        Layout = new PropertyLayout(source.Properties);
        _passes = new ShaderPass[source.Passes.Count];
        for (int i = 0; i < _passes.Length; i++) _passes[i] = new ShaderPass(this, i, source.Passes[i]);
        foreach (string error in source.Errors) Debug.LogError($"Shader '{name}' is broken; it is drawn in the error colour. {error}");
        // Comes last, so that the registry gets a shader with its layout and passes in place.
        ShaderRegistry.Add(this);
    }

    /// <summary>False when it does not compile; it is then drawn in a loud colour.</summary>
    public bool isSupported
    {
        get
        {
            // Destruction and parse errors are ruled out before a pass is asked for a program.
            // Each pass is then tried without keywords or features only, so true says nothing of
            // its other variants.
            if (IsDestroyed || _source.Errors.Count > 0) return false;
            foreach (var pass in _passes)
                if (pass.GetVariant(0, RendererFeatures.None).Program == null) return false;
            return true;
        }
    }

    public int renderQueue => _source.Queue;
    public int passCount => _passes.Length;

    internal PropertyLayout Layout { get; }
    /// <summary>
    /// Empty when the source has errors, while passCount still counts what was parsed: two passes
    /// and one error give a passCount of 2 and no Passes.
    /// </summary>
    internal ReadOnlySpan<ShaderPass> Passes => _source.Errors.Count > 0 ? default : _passes;
    /// <summary>
    /// Only the first pass decides. A state that names a property is stored with Number 0, so it
    /// counts as not clamping here, whatever the material holds.
    /// </summary>
    internal bool ClampsDepth => _passes.Length > 0 && _passes[0].Source.States[(int)PassState.DepthClamp].Number != 0;
    internal List<string> Files => _source.Files;

    internal override void FreeResources()
    {
        foreach (var pass in _passes) pass.Release();
    }

    /// <summary>The shader's own value of a tag, "" when it has none.</summary>
    internal string GetTag(string tag) => _source.Tags.GetValueOrDefault(tag, "");

    public void GetProperties(List<ShaderProperty> properties)
    {
        // What the caller's list held is dropped. Entries follow the order of declaration, so
        // entry i belongs to Layout.Slots[i].
        properties.Clear();
        foreach (var property in _source.Properties) properties.Add(new ShaderProperty(property.Name, property.Kind));
    }

    /// <summary>The same number for the same name as long as the process runs, at least 1; 0 for no name. Any thread.</summary>
    public static int PropertyToID(string name) => string.IsNullOrEmpty(name) ? 0 : ShaderNames.ToId(name);

    /// <summary>Looks among the loaded shaders for exactly this name.</summary>
    public static Shader? Find(string name) => string.IsNullOrEmpty(name) ? null : Resources.overrideApi.FindShaderByName(name);

    public static void EnableKeyword(string keyword) => GlobalKeywords.Set(keyword, true);
    public static void DisableKeyword(string keyword) => GlobalKeywords.Set(keyword, false);
    public static bool IsKeywordEnabled(string keyword) => GlobalKeywords.Contains(keyword);

    /// <summary>
    /// The setters for single values replace the stored floats when the length differs: a vector
    /// and then a float under one id leave one float.
    /// </summary>
    public static void SetGlobalFloat(int id, float value) => GlobalValues.Set(id, [value]);
    public static void SetGlobalInt(int id, int value) => GlobalValues.Set(id, [value]);
    public static void SetGlobalVector(int id, Vector4 value) => GlobalValues.Set(id, [value.x, value.y, value.z, value.w]);
    public static void SetGlobalColor(int id, Color value) => GlobalValues.Set(id, [value.r, value.g, value.b, value.a]);
    public static void SetGlobalMatrix(int id, Matrix4x4 value) =>
        GlobalValues.Set(id, MemoryMarshal.Cast<Matrix4x4, float>(new ReadOnlySpan<Matrix4x4>(in value)));
    /// <summary>
    /// Compared by reference; null takes the texture away but keeps the entry.
    /// </summary>
    public static void SetGlobalTexture(int id, Texture? value) => GlobalValues.SetTexture(id, value);

    /// <summary>The first write fixes the length; shorter lists leave the rest as it was.</summary>
    public static void SetGlobalVectorArray(int id, ReadOnlySpan<Vector4> values) =>
        GlobalValues.Set(id, MemoryMarshal.Cast<Vector4, float>(values), fixedLength: true);

    public static void SetGlobalFloat(string name, float value) => SetGlobalFloat(PropertyToID(name), value);
    public static void SetGlobalInt(string name, int value) => SetGlobalInt(PropertyToID(name), value);
    public static void SetGlobalVector(string name, Vector4 value) => SetGlobalVector(PropertyToID(name), value);
    public static void SetGlobalColor(string name, Color value) => SetGlobalColor(PropertyToID(name), value);
    public static void SetGlobalMatrix(string name, Matrix4x4 value) => SetGlobalMatrix(PropertyToID(name), value);
    public static void SetGlobalTexture(string name, Texture? value) => SetGlobalTexture(PropertyToID(name), value);
    public static void SetGlobalVectorArray(string name, ReadOnlySpan<Vector4> values) => SetGlobalVectorArray(PropertyToID(name), values);
}

/// <summary>
/// PropertyLayout gives Float and Range one float each, Color and Vector four, and Texture eight,
/// for its scale, offset and size.
/// </summary>
public enum ShaderPropertyKind { Color = 0, Vector = 1, Float = 2, Range = 3, Texture = 4 }

public readonly record struct ShaderProperty(string Name, ShaderPropertyKind Kind);
