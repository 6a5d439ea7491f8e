/*
 * Offers access to a material's properties in two forms, by id and by name. The name form has no
 * logic of its own: it gets the id from Shader.PropertyToID and calls the overload of the same
 * method that takes an id. Whatever rule a property follows therefore belongs in the id form, and
 * both forms share it.
 */
using System;

namespace Engine;

public sealed partial class Material
{
    /// <summary>Whether the shader lists the property.</summary>
    public bool HasProperty(int id) => throw new NotImplementedException();
    public float GetFloat(int id) => throw new NotImplementedException();
    public int GetInt(int id) => throw new NotImplementedException();
    public Vector4 GetVector(int id) => throw new NotImplementedException();
    public Color GetColor(int id) => throw new NotImplementedException();
    public Matrix4x4 GetMatrix(int id) => throw new NotImplementedException();
    public Texture? GetTexture(int id) => throw new NotImplementedException();
    public Vector2 GetTextureScale(int id) => throw new NotImplementedException();
    public Vector2 GetTextureOffset(int id) => throw new NotImplementedException();
    public void SetFloat(int id, float value) => throw new NotImplementedException();
    public void SetInt(int id, int value) => throw new NotImplementedException();
    public void SetVector(int id, Vector4 value) => throw new NotImplementedException();
    public void SetColor(int id, Color value) => throw new NotImplementedException();
    public void SetMatrix(int id, Matrix4x4 value) => throw new NotImplementedException();
    public void SetTexture(int id, Texture? value) => throw new NotImplementedException();
    public void SetTextureScale(int id, Vector2 value) => throw new NotImplementedException();
    public void SetTextureOffset(int id, Vector2 value) => throw new NotImplementedException();

    /// <summary>
    /// Each call by name looks the id up again. Code that asks often can keep the id and call the
    /// other overload directly, as AmbientColors does with its two static fields.
    /// </summary>
    public bool HasProperty(string name) => HasProperty(Shader.PropertyToID(name));
    public float GetFloat(string name) => GetFloat(Shader.PropertyToID(name));
    public int GetInt(string name) => GetInt(Shader.PropertyToID(name));
    public Vector4 GetVector(string name) => GetVector(Shader.PropertyToID(name));
    public Color GetColor(string name) => GetColor(Shader.PropertyToID(name));
    public Matrix4x4 GetMatrix(string name) => GetMatrix(Shader.PropertyToID(name));
    /// <summary>
    /// The result may be null, so callers must check it before use.
    /// </summary>
    public Texture? GetTexture(string name) => GetTexture(Shader.PropertyToID(name));
    /// <summary>
    /// The name goes in as given, with nothing added for scale or offset, so the id is the same one
    /// that GetTexture gets for that name.
    /// </summary>
    public Vector2 GetTextureScale(string name) => GetTextureScale(Shader.PropertyToID(name));
    public Vector2 GetTextureOffset(string name) => GetTextureOffset(Shader.PropertyToID(name));
    /// <summary>
    /// The setters by name hand the value on unchanged; a check added here would be missed by
    /// callers that use ids.
    /// </summary>
    public void SetFloat(string name, float value) => SetFloat(Shader.PropertyToID(name), value);
    public void SetInt(string name, int value) => SetInt(Shader.PropertyToID(name), value);
    public void SetVector(string name, Vector4 value) => SetVector(Shader.PropertyToID(name), value);
    public void SetColor(string name, Color value) => SetColor(Shader.PropertyToID(name), value);
    public void SetMatrix(string name, Matrix4x4 value) => SetMatrix(Shader.PropertyToID(name), value);
    /// <summary>
    /// Null is accepted as a value and passed on like any texture.
    /// </summary>
    public void SetTexture(string name, Texture? value) => SetTexture(Shader.PropertyToID(name), value);
    public void SetTextureScale(string name, Vector2 value) => SetTextureScale(Shader.PropertyToID(name), value);
    public void SetTextureOffset(string name, Vector2 value) => SetTextureOffset(Shader.PropertyToID(name), value);
}
