using Morvek.Localization;

namespace PlumeGame;

/// <summary>Short texts that stand where they are used.</summary>
static class Words
{
    internal static string Choose(string english, string chinese) => Locale.curLanguage == Language.en ? english : chinese;
}
