using Morvek.Localization;

namespace PlumeGame;

/// <summary>Errors stand in the terminal, where the player may read them: in Chinese for those who play in Chinese, else in English.</summary>
static class ErrorText
{
    internal static string Choose(string english, string chinese) => Locale.curLanguage is >= Language.zh and <= Language.zh_Hant ? chinese : english;
}
