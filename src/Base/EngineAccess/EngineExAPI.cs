/*
 * Extension methods forward to materials and transforms, reaching the main texture and color
 * through property ids that are looked up once, when the class is initialised. Overloads that take
 * a property name look its id up on each call; both kinds end in the two private helpers, which
 * pack scale and offset into one vector.
 */
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>Short ways to what materials and transforms are asked for most.</summary>
public static class EngineExAPI
{
    public const string PropName_MainTexture = "_MainTex", PropName_Color = "_Color";

    public static readonly int PropId_MainTexture = Shader.PropertyToID(PropName_MainTexture);
    public static readonly int PropId_Color = Shader.PropertyToID(PropName_Color);

    public static Texture? GetMainTexture(this Material material) => material.GetTexture(PropId_MainTexture);
    public static void SetMainTexture(this Material material, Texture? texture) => material.SetTexture(PropId_MainTexture, texture);

    /// <summary>Scale in x and y, offset in z and w.</summary>
    public static Vector4 GetMainTextureScaleOffset(this Material material) => GetTextureScaleOffset(material, PropId_MainTexture);
    public static Vector4 GetTextureScaleOffset(this Material material, string name) => GetTextureScaleOffset(material, Shader.PropertyToID(name));
    public static void SetMainTextureScaleOffset(this Material material, Vector4 st) => SetTextureScaleOffset(material, PropId_MainTexture, st);
    public static void SetTextureScaleOffset(this Material material, string name, Vector4 st) => SetTextureScaleOffset(material, Shader.PropertyToID(name), st);

    public static Color GetColor(this Material material) => material.GetColor(PropId_Color);
    public static void SetColor(this Material material, Color color) => material.SetColor(PropId_Color, color);
    /// <summary>
    /// The color is only read through the reference; the caller's variable stays as it is.
    /// </summary>
    public static void SetColor(this Material material, ref Color color) => material.SetColor(PropId_Color, color);

    public static void SetParentAndReset(this Transform transform, Transform? parent)
    {
        if (transform == null) return;
        transform.SetParent(parent);
        // Comes after the parenting, because SetParent with one argument keeps the world pose by
        // rewriting the local values, which would undo an earlier reset.
        EngineUtils.Reset(transform);
    }

    /// <summary>
    /// The count check makes an empty list answer false, where TrueForAll alone would answer true.
    /// A null material also gives false, but a null list throws once the material is there.
    /// </summary>
    public static bool IsAllKeywordsEnabled(this Material material, List<string> keywords) =>
        material != null && keywords.Count > 0 && keywords.TrueForAll(material.IsKeywordEnabled);

    /// <summary>
    /// Needs no count check, since Exists finds nothing in an empty list.
    /// </summary>
    public static bool IsAnyOfKeywordEnabled(this Material material, List<string> keywords) => material != null && keywords.Exists(material.IsKeywordEnabled);

    static Vector4 GetTextureScaleOffset(Material material, int id)
    {
        Vector2 scale = material.GetTextureScale(id), offset = material.GetTextureOffset(id);
        return new Vector4(scale.x, scale.y, offset.x, offset.y);
    }

    /// <summary>
    /// Takes the vector apart in the order the getter packs it: (2, 3, 0.5, 0) sets scale (2, 3)
    /// and offset (0.5, 0).
    /// </summary>
    static void SetTextureScaleOffset(Material material, int id, Vector4 st)
    {
        material.SetTextureScale(id, new Vector2(st.x, st.y));
        material.SetTextureOffset(id, new Vector2(st.z, st.w));
    }
}
