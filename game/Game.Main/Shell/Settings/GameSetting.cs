using DBLocale;
using Morvek.Base;
using Morvek.Localization;
using Network;
using Network.Messages.PlumeGame.Bridge;

namespace PlumeGame;

/// <summary>Keeps what players set, for code that does not know the game. Some of it holds for everybody who plays on this device.</summary>
public static class GameSetting
{
    static NetMessageReg? s_login;
    /// <summary>Each game server numbers its players by itself.</summary>
    static string s_server = "";
    /// <summary>Whether this server has what earlier versions kept, which knew players by their number alone.</summary>
    static bool s_isFormer;

    /// <summary>Whose settings count now; 0 before the login.</summary>
    internal static long Player { get; private set; }

    /// <summary>Differs from that of anybody else, also on other servers.</summary>
    internal static string PlayerKey => $"{s_server}.{Player}";

    public static void ExportAPIs()
    {
        IGameSettings.API_Get = static (key, usual, isGlobal) => Get(key, usual, isGlobal);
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

    /// <summary>Before others who keep something for each player.</summary>
    internal static void ListenToServer() =>
        s_login ??= new NetMessageReg(NetMessageReg.BindProxy<G2U_LoginSuccess>(static message => SetPlayer(message.m_userId)));

    static void SetPlayer(long player)
    {
        Networker line = Networker.sharedInstance!;
        (Player, s_server) = (player, KnownServers.MarkOf(line.ip, line.port));
        s_isFormer = KnownServers.Former is var former && (former.Length == 0 || former == s_server);
    }

    internal static int Get(string key, int usual = 0, bool isGlobal = false)
    {
        string own = KeyOf(key, isGlobal), former = $"GameSetting.{Player}.{key}";
        if (!isGlobal && s_isFormer && !LocalPrefs.HasKey(own) && LocalPrefs.HasKey(former))
        {
            LocalPrefs.SetInt(own, LocalPrefs.GetInt(former));
            LocalPrefs.DeleteKey(former);
        }
        return LocalPrefs.GetInt(own, usual);
    }

    internal static string KeyOf(string key, bool isGlobal) => $"GameSetting.{(isGlobal ? "" : PlayerKey + ".")}{key}";
}
