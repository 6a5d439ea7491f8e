/*
 * Stores and reads a material's property values by integer id, all in the one _values dictionary.
 * Number, colour and vector getters share GetVector, which falls back to the shader's default; the
 * other getters use fixed fallbacks. Setters ignore ids below 1, write in place through the
 * reference from Require, and call Invalidate, whose new Version makes the next BlockFor rebuild
 * its block. The string overloads turn the name into an id with Shader.PropertyToID and forward to
 * these.
 */
using System.Runtime.InteropServices;

namespace Engine;

public sealed partial class Material
{
    /// <summary>Whether the shader lists the property.</summary>
    public bool HasProperty(int id) => _shader != null && _shader.Layout.IndexOf(id) >= 0;

    /// <summary>Integers and other numbers are one value, and so are colours and vectors.</summary>
    public float GetFloat(int id) => GetVector(id).x;
    /// <summary>
    /// The cast cuts towards zero, so a stored 2.9 reads as 2.
    /// </summary>
    public int GetInt(int id) => (int)GetVector(id).x;

    public Color GetColor(int id)
    {
        var value = GetVector(id);
        return new Color(value.x, value.y, value.z, value.w);
    }

    /// <summary>What was set, else the shader's default.</summary>
    public Vector4 GetVector(int id)
    {
        // An entry may exist only because a texture or matrix was set; without the HasVector test
        // its zero vector would hide the shader's default.
        if (_values.TryGetValue(id, out var value) && value.HasVector) return value.Vector;
        int slot = _shader != null ? _shader.Layout.IndexOf(id) : -1;
        return slot >= 0 ? _shader!.Layout.Slots[slot].Default : default;
    }

    public Matrix4x4 GetMatrix(int id) => _values.TryGetValue(id, out var value) && value.Matrix != null ? value.Matrix[0] : default;

    /// <summary>
    /// A texture that fails its truth test comes back as null, which sends RefreshTexture to a
    /// default texture.
    /// </summary>
    public Texture? GetTexture(int id) => _values.TryGetValue(id, out var value) && value.Texture ? value.Texture : null;

    public Vector2 GetTextureScale(int id) =>
        _values.TryGetValue(id, out var value) ? new Vector2(value.ScaleOffset.x, value.ScaleOffset.y) : new Vector2(1, 1);
    public Vector2 GetTextureOffset(int id) => _values.TryGetValue(id, out var value) ? new Vector2(value.ScaleOffset.z, value.ScaleOffset.w) : default;

    public void SetFloat(int id, float value) => SetVector(id, new Vector4(value, 0, 0, 0));
    /// <summary>
    /// The integer is held as a float, so beyond 16777216 not every value survives: 16777217 reads
    /// back as 16777216.
    /// </summary>
    public void SetInt(int id, int value) => SetVector(id, new Vector4(value, 0, 0, 0));
    public void SetColor(int id, Color value) => SetVector(id, new Vector4(value.r, value.g, value.b, value.a));

    public void SetVector(int id, Vector4 value)
    {
        if (id < 1) return;
        ref var target = ref Require(id);
        // Setting an equal value again keeps the Version and so the built block. HasVector must be
        // tested too, or a first zero would match a new entry's zero vector and never override the
        // shader's default.
        if (target.HasVector && target.Vector == value) return;
        (target.Vector, target.HasVector) = (value, true);
        Invalidate();
    }

    public void SetMatrix(int id, Matrix4x4 value)
    {
        if (id < 1) return;
        ref var target = ref Require(id);
        // The one-element array is reused and overwritten in place, so two materials must not
        // share it; CopyPropertiesFrom clones it.
        target.Matrix ??= new Matrix4x4[1];
        target.Matrix[0] = value;
        Invalidate();
    }

    public void SetTexture(int id, Texture? value)
    {
        if (id < 1) return;
        ref var target = ref Require(id);
        // HasTexture tells a texture set to null from one never set; TryGetOwn returns it as its
        // result.
        if (target.HasTexture && ReferenceEquals(target.Texture, value)) return;
        (target.Texture, target.HasTexture) = (value, true);
        Invalidate();
    }

    public void SetTextureScale(int id, Vector2 value)
    {
        if (id < 1) return;
        // Only x and y change: scale (2, 3) on a new entry gives (2, 3, 0, 0).
        ref var target = ref Require(id).ScaleOffset;
        (target.x, target.y) = (value.x, value.y);
        Invalidate();
    }

    public void SetTextureOffset(int id, Vector2 value)
    {
        if (id < 1) return;
        ref var target = ref Require(id).ScaleOffset;
        (target.z, target.w) = (value.x, value.y);
        Invalidate();
    }

    ref MaterialValue Require(int id)
    {
        // The reference points into the dictionary's storage, so callers must finish with it
        // before anything is added to or removed from _values.
        ref var value = ref CollectionsMarshal.GetValueRefOrAddDefault(_values, id, out bool exists);
        // An added entry starts zeroed; Empty gives it scale 1, where zero would collapse the
        // texture coordinates.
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
}
