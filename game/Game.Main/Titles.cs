/*
 * Keeps the text that Build finds in its template, and lets Show write to it in the language of
 * that moment. Without such a text, Show does nothing.
 */
using Engine;
using Morvek.Localization;
using Scenery;

namespace PlumeGame;

/// <summary>The line of text below the picture, which scripts fill.</summary>
public static class Titles
{
    static Text? s_text;

    internal static void Build(Transform parent)
    {
        s_text = Templates.Place("UI/Hint.prefab", parent)?.GetComponentInChildren<Text>();
        if (s_text != null) s_text.transform.parent!.gameObject.AddComponent<FitsWindow>();
    }

    public static void Show(string english, string chinese)
    {
        if (s_text != null) s_text.text = Locale.curLanguage == Language.en ? english : chinese;
    }
}
