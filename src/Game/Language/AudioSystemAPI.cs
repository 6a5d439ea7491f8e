using System;
using Morvek.Localization;

namespace Morvek.Modules.AudioSystem;

/// <summary>Found by name by <see cref="SoundBanksInfo"/>: in which language the player hears speech.</summary>
public static class AudioSystemAPI
{
    public static readonly Func<(SoundBanksInfo.Language, string)> GetCurrentLanguageAPI = static () =>
    {
        SoundBanksInfo.Language language = Locale.curLanguage switch
        {
            >= Language.zh and <= Language.zh_Hant => SoundBanksInfo.Language.CHS,
            Language.en => SoundBanksInfo.Language.US,
            _ => SoundBanksInfo.Language.JPN,
        };
        return (language, SoundBanksInfo.ToLanguageFullName(language));
    };
}
