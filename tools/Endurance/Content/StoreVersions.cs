using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Player.Tests;

namespace Endurance;

/// <summary>
/// A player chooses a language, and then installs one version of the game after the other, each with a language more, and the last in another region. The
/// content server knows the region and languages of the newest only. Each version has to be updated by its first start, and to offer what it speaks.
/// </summary>
static class StoreVersions
{
    static readonly string[] s_languages = ["zh", "en", "ja", "ko", "fr", "th", "ru", "vi"];

    internal static IEnumerable<string> Run(int versions)
    {
        using var player = new PlayerProcess();
        player.AllowConsole();
        versions = Math.Min(versions, s_languages.Length - 1);
        for (int i = 0; i < versions; i++)
        {
            string[] languages = s_languages[..(i + 2)];
            string region = i > 0 && i == versions - 1 ? "Japan" : "Universal";
            using ContentCopy content = ContentCopy.Make(sources => Settle(sources + "/StreamingAssets/", region, languages));
            using var server = new ServerProcess("", content.Package);
            using var game = new PlayedGame(player, null, "--headless", "--profile", player.Save(content.DeviceFor(server)));
            string? fault = Play(game, isFirst: i == 0, newest: languages[^1]);
            int version = ContentCopy.VersionOn(player);
            Console.WriteLine($"{region}, {string.Join(' ', languages)}: resource version {version}");
            if (fault != null) yield return fault;
            if (version == 1) yield return $"A game with the languages {string.Join(' ', languages)} gets no update.";
        }
    }

    static void Settle(string data, string region, string[] languages)
    {
        File.WriteAllText(data + "Locale.cfg", $$"""
            {"current": {"region": "{{region}}", "language": "en", "languagesMask": "{{string.Join('-', languages)}}"},
             "regions": {"{{region}}": {"languages": [{{string.Join(", ", languages.Select(static name => $"\"{name}\""))}}], "default_language": "en"} } }
            """);
        File.WriteAllText(data + "Global.cfg", File.ReadAllText(data + "Global.cfg").Replace("\"Universal\"", $"\"{region}\""));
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
