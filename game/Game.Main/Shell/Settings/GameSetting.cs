using DBLocale;
using Morvek.Base;
using Morvek.Localization;

namespace PlumeGame;

/// <summary>Keeps what players set, for code that does not know the game. Some of it holds for everybody who plays on this device.</summary>
public static class GameSetting
{
    /// <summary>Whose settings count now; 0 before the login.</summary>
    internal static long Player { get; set; }

    public static void ExportAPIs()
    {
        IGameSettings.API_Get = static (key, usual, isGlobal) => LocalPrefs.GetInt(KeyOf(key, isGlobal), usual);
        IGameSettings.API_Save = static (key, value, isGlobal) =>
        {
            LocalPrefs.SetInt(KeyOf(key, isGlobal), value);
            LocalPrefs.Save();
        };
        IGameSettings.API_GetLanguage = static () => Locale.curLanguage;
        IGameSettings.API_SetLanguage = SetLanguage;
        IGameSettings.API_GetSupportedLanguageSetIds = static () =>
            Localization.Helper.ConvertLanguageMaskToList(OfferedLanguages).ConvertAll(static language => (int)language);
    }

    /// <summary>Those that the game has now. The player's own set can be that of an earlier version.</summary>
    static int OfferedLanguages
    {
        get
        {
            string region = "", language = "", languages = "";
            Locale.ReadLocaleInfoFromCfg(ref region, ref language, ref languages);
            LocaleInfo offered = default;
            Locale.ReadLocaleInfoFromString([$"{Locale.curRegion}", $"{Locale.curLanguage}", languages], ref offered);
            return offered.languagesMask;
        }
    }

    static void SetLanguage(Language language)
    {
        Locale.curLanguage = language;
        Locale.SaveLocaleInfo(new LocaleInfo { region = Locale.curRegion, language = Locale.curLanguage, languagesMask = OfferedLanguages });
        TextManager.RevertAllLocalizedTextFiles();
        Locale.NotifyLanguageChanged();
    }

    internal static string KeyOf(string key, bool isGlobal) => isGlobal ? $"GameSetting.{key}" : $"GameSetting.{Player}.{key}";
}
