using Engine;
using Morvek.Localization;

namespace PlumeGame;

/// <summary>The line of text below the picture, which scripts fill.</summary>
public static class Titles
{
    static Text? s_text;
    static string s_english = "", s_chinese = "";

    static Titles() => Locale.onLanguageChanged += static _ => Refresh();

    internal static void Build(Transform parent)
    {
        s_text = Templates.Place("UI/Hint.prefab", parent)?.GetComponentInChildren<Text>();
        Refresh();
    }

    /// <summary>A place that is built later begins with the text.</summary>
    public static void Show(string english, string chinese)
    {
        (s_english, s_chinese) = (english, chinese);
        Refresh();
    }

    static void Refresh()
    {
        if (s_text != null) s_text.text = Words.Choose(s_english, s_chinese);
    }
}
