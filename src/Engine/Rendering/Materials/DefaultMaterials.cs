namespace Engine;

/// <summary>Materials for what comes without one, made at their first use.</summary>
static class DefaultMaterials
{
    static Material? s_model, s_sprite;

    /// <summary>For primitives: lit and white.</summary>
    internal static Material Model => s_model != null ? s_model : s_model = Make("Fernhollow/Plume/Standard");

    internal static Material Sprite => s_sprite != null ? s_sprite : s_sprite = Make("Fernhollow/Sprite");

    static Material Make(string shader) => new(BuiltinShaders.Load(shader)) { name = "Default", hideFlags = HideFlags.DontUnloadUnusedAsset };
}
