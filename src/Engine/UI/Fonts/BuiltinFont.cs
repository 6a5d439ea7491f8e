namespace Engine;

/// <summary>The font of texts that name none.</summary>
static class BuiltinFont
{
    const string Path = "Default/Fonts/Latin";

    static Font? s_font;
    static bool s_isMissing;

    /// <summary>Null when the program came without it; said once.</summary>
    internal static Font? Get()
    {
        if (s_font != null || s_isMissing) return s_font;
        s_font = Resources.Load<Font>(Path);
        s_isMissing = s_font == null;
        if (s_isMissing) Debug.LogWarning($"There is no built-in font '{Path}'; texts without a font are not shown");
        return s_font;
    }

    /// <summary>For hosts whose content comes late, and for tests.</summary>
    internal static void Set(Font? font) => (s_font, s_isMissing) = (font, false);
}
