namespace Engine;

/// <summary>Materials for what comes without one, made at their first use.</summary>
static class DefaultMaterials
{
    static Material? s_model, s_sprite, s_ui, s_text;

    /// <summary>For primitives: lit and white.</summary>
    internal static Material Model => s_model != null ? s_model : s_model = Make("Fernhollow/Plume/Standard");

    internal static Material Sprite => s_sprite != null ? s_sprite : s_sprite = Make("Fernhollow/Sprite");

    internal static Material UI => s_ui != null ? s_ui : s_ui = Make("Fernhollow/UI");

    internal static Material Text => s_text != null ? s_text : s_text = Make("Fernhollow/Text");

    internal static Material Make(string shader) => new(BuiltinShaders.Load(shader)) { name = "Default", hideFlags = HideFlags.DontUnloadUnusedAsset };
}
