using System;
using System.Collections.Generic;
using Morvek.Localization;

namespace PlumeGame;

/// <summary>What the player can set, in the order of the settings window. One more entry here is one more row there.</summary>
static class PlayerSettings
{
    static readonly float[] s_volumes = [0, 0.4f, 1];

    internal static readonly Choice[] All =
    [
        new LanguageChoice(),
        new DeviceChoice("Sound", 2, ("Sound", "声音"), [("Off", "关"), ("Soft", "轻"), ("Full", "响")],
            static answer => UniSoundSystem.sharedInstance?.SetMasterVolumeScale(s_volumes[answer])),
        new DeviceChoice("Picture", (int)PictureQuality.High, ("Picture", "画质"), [("Low", "低"), ("Middle", "中"), ("High", "高")],
            static answer => PictureSettings.Show((PictureQuality)answer)),
    ];

    /// <summary>Once, while the game starts: from then on each choice applies itself.</summary>
    internal static void Apply()
    {
        foreach (Choice choice in All) choice.Apply();
    }
}

/// <summary>A setting with a few answers, one of which holds.</summary>
abstract class Choice
{
    internal abstract string Name { get; }
    internal abstract string[] Answers { get; }
    /// <summary>The index of the answer that holds.</summary>
    internal abstract int Chosen { get; }

    /// <summary>The answer holds at once, and after the next start.</summary>
    internal abstract void Choose(int answer);

    /// <summary>Makes the game follow the answer that was kept.</summary>
    internal abstract void Apply();
}

/// <summary>A choice that belongs to the device, not to who plays on it.</summary>
/// <param name="key">The name under which the device keeps the answer.</param>
/// <param name="usual">The index of the answer that holds before anybody has chosen.</param>
/// <param name="apply">Makes the game follow the answer with this index.</param>
sealed class DeviceChoice(
    string key, int usual, (string English, string Chinese) name, (string English, string Chinese)[] answers, Action<int> apply) : Choice
{
    internal override string Name => Words.Choose(name.English, name.Chinese);
    internal override string[] Answers => Array.ConvertAll(answers, static answer => Words.Choose(answer.English, answer.Chinese));
    internal override int Chosen => Math.Clamp(IGameSettings.Get(key, usual, isGlobal: true), 0, answers.Length - 1);

    internal override void Choose(int answer)
    {
        IGameSettings.Save(key, answer, isGlobal: true);
        Apply();
    }

    internal override void Apply() => apply(Chosen);
}

/// <summary>The languages that the game has in the player's region.</summary>
sealed class LanguageChoice : Choice
{
    internal override string Name => Words.Choose("Language", "语言");
    internal override string[] Answers => Languages.ConvertAll(NameOf).ToArray();
    internal override int Chosen => Languages.IndexOf(IGameSettings.GetLanguage());

    static List<Language> Languages => (IGameSettings.GetSupportedLanguageSetIds() ?? []).ConvertAll(static id => (Language)id);

    internal override void Choose(int answer) => IGameSettings.SetLanguage(Languages[answer]);

    /// <summary>The first words on the screen are in the player's language already.</summary>
    internal override void Apply() { }

    /// <summary>As its speakers call it, who may read no other.</summary>
    static string NameOf(Language language) => language switch
    {
        Language.zh => "中文",
        Language.en => "English",
        _ => language.ToString(),
    };
}
