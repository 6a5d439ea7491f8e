namespace Engine;

/// <summary>What a material holds for one name: a number (in x), a vector or colour, a matrix, or a texture with scale and offset.</summary>
struct MaterialValue
{
    internal Vector4 Vector;
    internal Texture? Texture;
    internal Matrix4x4[]? Matrix;
    internal bool HasVector, HasTexture;

    /// <summary>Scale in x and y, offset in z and w.</summary>
    internal Vector4 ScaleOffset;

    internal static MaterialValue Empty => new() { ScaleOffset = new Vector4(1, 1, 0, 0) };
}
