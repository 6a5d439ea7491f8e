/*
 * Static entry points for the values and keywords that all shaders share. Nothing is kept here:
 * values go to GlobalValues and keywords to GlobalKeywords, whose version numbers tell readers
 * when to look again; setting a keyword or number to what it already is leaves them alone. The
 * overloads by name first turn the name into an id through PropertyToID. Those stores take no
 * locks, so writes must not overlap.
 */
using System;
using System.Runtime.InteropServices;

namespace Engine;

public sealed partial class Shader
{
    /// <summary>The same number for the same name as long as the process runs, at least 1; 0 for no name. Any thread.</summary>
    public static int PropertyToID(string name) => string.IsNullOrEmpty(name) ? 0 : ShaderNames.ToId(name);

    /// <summary>Looks among the loaded shaders for exactly this name.</summary>
    public static Shader? Find(string name) => string.IsNullOrEmpty(name) ? null : Resources.overrideApi.FindShaderByName(name);

    public static void EnableKeyword(string keyword) => GlobalKeywords.Set(keyword, true);
    public static void DisableKeyword(string keyword) => GlobalKeywords.Set(keyword, false);
    public static bool IsKeywordEnabled(string keyword) => GlobalKeywords.Contains(keyword);

    public static void SetGlobalFloat(int id, float value) => GlobalValues.Set(id, [value]);
    /// <summary>
    /// Stored as a float, so integers beyond 16777216 can be rounded.
    /// </summary>
    public static void SetGlobalInt(int id, int value) => GlobalValues.Set(id, [value]);
    public static void SetGlobalVector(int id, Vector4 value) => GlobalValues.Set(id, [value.x, value.y, value.z, value.w]);
    public static void SetGlobalColor(int id, Color value) => GlobalValues.Set(id, [value.r, value.g, value.b, value.a]);
    /// <summary>
    /// Reads the matrix as 16 floats in the order in which its fields lie in memory. The span over
    /// the parameter need not outlive the call, because GlobalValues copies the floats.
    /// </summary>
    public static void SetGlobalMatrix(int id, Matrix4x4 value) => GlobalValues.Set(id, MemoryMarshal.Cast<Matrix4x4, float>(new ReadOnlySpan<Matrix4x4>(in value)));
    public static void SetGlobalTexture(int id, Texture? value) => GlobalValues.SetTexture(id, value);

    /// <summary>The first write fixes the length; shorter lists leave the rest as it was.</summary>
    public static void SetGlobalVectorArray(int id, ReadOnlySpan<Vector4> values) => GlobalValues.Set(id, MemoryMarshal.Cast<Vector4, float>(values), fixedLength: true);

    /// <summary>
    /// A null or empty name becomes id 0, which GlobalValues ignores; this holds for the other
    /// overloads by name too.
    /// </summary>
    public static void SetGlobalFloat(string name, float value) => SetGlobalFloat(PropertyToID(name), value);
    public static void SetGlobalInt(string name, int value) => SetGlobalInt(PropertyToID(name), value);
    public static void SetGlobalVector(string name, Vector4 value) => SetGlobalVector(PropertyToID(name), value);
    public static void SetGlobalColor(string name, Color value) => SetGlobalColor(PropertyToID(name), value);
    public static void SetGlobalMatrix(string name, Matrix4x4 value) => SetGlobalMatrix(PropertyToID(name), value);
    public static void SetGlobalTexture(string name, Texture? value) => SetGlobalTexture(PropertyToID(name), value);
    /// <summary>
    /// A first list of 3 vectors fixes 12 floats; a later list of 5 is cut to its first 3, and a
    /// list of 1 replaces only the first vector.
    /// </summary>
    public static void SetGlobalVectorArray(string name, ReadOnlySpan<Vector4> values) => SetGlobalVectorArray(PropertyToID(name), values);
}
