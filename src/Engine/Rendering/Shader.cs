using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>A program for surfaces, with its properties, tags and passes.</summary>
public sealed partial class Shader : EngineObject
{
    /// <summary>False when it does not compile; it is then drawn in a loud colour.</summary>
    public bool isSupported => throw new NotImplementedException();
    public int renderQueue => throw new NotImplementedException();
    public int passCount => throw new NotImplementedException();

    /// <summary>Looks among the loaded shaders for exactly this name.</summary>
    public static Shader? Find(string name) => throw new NotImplementedException();

    /// <summary>The same number for the same name as long as the process runs, at least 1. Any thread.</summary>
    public static int PropertyToID(string name) => throw new NotImplementedException();

    public void GetProperties(List<ShaderProperty> properties) => throw new NotImplementedException();

    public static void SetGlobalFloat(int id, float value) => throw new NotImplementedException();
    public static void SetGlobalInt(int id, int value) => throw new NotImplementedException();
    public static void SetGlobalVector(int id, Vector4 value) => throw new NotImplementedException();
    public static void SetGlobalColor(int id, Color value) => throw new NotImplementedException();
    public static void SetGlobalMatrix(int id, Matrix4x4 value) => throw new NotImplementedException();
    public static void SetGlobalTexture(int id, Texture? value) => throw new NotImplementedException();
    /// <summary>The first write fixes the length; shorter lists leave the rest as it was.</summary>
    public static void SetGlobalVectorArray(int id, ReadOnlySpan<Vector4> values) => throw new NotImplementedException();

    public static void SetGlobalFloat(string name, float value) => SetGlobalFloat(PropertyToID(name), value);
    public static void SetGlobalInt(string name, int value) => SetGlobalInt(PropertyToID(name), value);
    public static void SetGlobalVector(string name, Vector4 value) => SetGlobalVector(PropertyToID(name), value);
    public static void SetGlobalColor(string name, Color value) => SetGlobalColor(PropertyToID(name), value);
    public static void SetGlobalMatrix(string name, Matrix4x4 value) => SetGlobalMatrix(PropertyToID(name), value);
    public static void SetGlobalTexture(string name, Texture? value) => SetGlobalTexture(PropertyToID(name), value);
    public static void SetGlobalVectorArray(string name, ReadOnlySpan<Vector4> values) => SetGlobalVectorArray(PropertyToID(name), values);

    public static void EnableKeyword(string keyword) => throw new NotImplementedException();
    public static void DisableKeyword(string keyword) => throw new NotImplementedException();
    public static bool IsKeywordEnabled(string keyword) => throw new NotImplementedException();
}
