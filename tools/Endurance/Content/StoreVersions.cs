using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Player.Tests;

namespace Endurance;

/// <summary>
/// A player chooses a language, and then installs one version of the game after the other, each with a language more. The content server knows the languages of
/// the newest only. Each version has to be updated by its first start, and to offer what it speaks.
/// </summary>
static class StoreVersions
{
    static readonly string[] s_languages = ["zh", "en", "ja", "ko", "fr", "th", "ru", "vi"];

    internal static IEnumerable<string> Run(int versions)
    {
        using var player = new PlayerProcess();
        player.AllowConsole();
        for (int i = 0; i < Math.Min(versions, s_languages.Length - 1); i++)
        {
            string[] languages = s_languages[..(i + 2)];
            using ContentCopy content = ContentCopy.Make(sources => File.WriteAllText(sources + "/StreamingAssets/Locale.cfg", $$"""
                {"current": {"region": "Universal", "language": "en", "languagesMask": "{{string.Join('-', languages)}}"},
                 "regions": {"Universal": {"languages": [{{string.Join(", ", languages.Select(static name => $"\"{name}\""))}}], "default_language": "en"} } }
                """));
            using var server = new ServerProcess("", content.Package);
            using var game = new PlayedGame(player, null, "--headless", "--profile", player.Save(content.DeviceFor(server)));
            string? fault = Play(game, isFirst: i == 0, newest: languages[^1]);
            int version = ContentCopy.VersionOn(player);
            Console.WriteLine($"{string.Join(' ', languages)}: resource version {version}");
            if (fault != null) yield return fault;
            if (version == 1) yield return $"A game with the languages {string.Join(' ', languages)} gets no update.";
        }
    }

    static string? Play(PlayedGame game, bool isFirst, string newest)
    {
        try
        {
            game.Enter();
            game.Click("Settings");
            if (isFirst) game.Click("中文");
            else game.Read(newest);
            game.Read("设置");
            game.Quit();
            return null;
        }
        catch (InvalidOperationException failure)
        {
            return failure.Message;
        }
    }
}
