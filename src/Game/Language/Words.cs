using Morvek.Localization;

namespace PlumeGame;

/// <summary>Short texts that stand where they are used.</summary>
public static class Words
{
    /// <summary>Whoever reads neither gets English.</summary>
    public static string Choose(string english, string chinese) => Locale.curLanguage is >= Language.zh and <= Language.zh_Hant ? chinese : english;
}
