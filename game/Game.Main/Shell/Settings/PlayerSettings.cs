using System;
using System.Collections.Generic;
using Morvek.Localization;

namespace PlumeGame;

/// <summary>A setting with a few answers. The chosen one holds at once, and after the next start.</summary>
sealed record Choice(Func<string> Name, Func<string[]> Answers, Func<int> Read, Action<int> Choose);

/// <summary>What the player can set. Sound and picture belong to the device, not to who plays on it.</summary>
static class Choices
{
    const string Sound = "Sound";
    const int FullSound = 2;

    static readonly float[] s_volumes = [0, 0.4f, 1];

    internal static readonly Choice[] All =
    [
        new(static () => Words.Choose("Language", "语言"), static () => Languages.ConvertAll(NameOf).ToArray(),
            static () => Languages.IndexOf(IGameSettings.GetLanguage()), static answer => IGameSettings.SetLanguage(Languages[answer])),
        new(static () => Words.Choose("Sound", "声音"), static () => [Words.Choose("Off", "关"), Words.Choose("Soft", "轻"), Words.Choose("Full", "响")],
            static () => IGameSettings.Get(Sound, FullSound, isGlobal: true), ChooseSound),
        new(static () => Words.Choose("Picture", "画质"), static () => [Words.Choose("Low", "低"), Words.Choose("Middle", "中"), Words.Choose("High", "高")],
            static () => (int)Picture.Quality, static answer => Picture.Choose((PictureQuality)answer)),
    ];

    static List<Language> Languages => (IGameSettings.GetSupportedLanguageSetIds() ?? []).ConvertAll(static id => (Language)id);

    /// <summary>Once there is a sound system.</summary>
    internal static void ApplySound()
    {
        int answer = Math.Clamp(IGameSettings.Get(Sound, FullSound, isGlobal: true), 0, s_volumes.Length - 1);
        UniSoundSystem.sharedInstance?.SetMasterVolumeScale(s_volumes[answer]);
    }

    static void ChooseSound(int answer)
    {
        IGameSettings.Save(Sound, answer, isGlobal: true);
        ApplySound();
    }

    /// <summary>As its speakers call it, who may read no other.</summary>
    static string NameOf(Language language) => language switch
    {
        Language.zh => "中文",
        Language.en => "English",
        _ => language.ToString(),
    };
}
