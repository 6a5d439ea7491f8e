/*
 * Builds a private copy of the program and its content in a temporary folder, adds a regional twin
 * of one scene, and plays headless into that scene and out again. The order matters: copy, add the
 * scene, build the content, publish it, and only then start the game from the copy.
 */
using System;
using System.Diagnostics;
using System.IO;
using PlumeGame;

namespace Player.Tests;

/// <summary>The program with other content, in a folder of its own.</summary>
public sealed class RegionTests : IDisposable
{
    /// <summary>
    /// The dots are simply appended, so ProgramFolder has to end with a slash.
    /// </summary>
    static readonly string s_sources = Path.GetFullPath(PlayerProcess.ProgramFolder + "../../../../..");

    readonly DirectoryInfo _folder = Directory.CreateTempSubdirectory("region-");
    readonly PlayerProcess _player;

    public RegionTests() => _player = new PlayerProcess { Command = ["dotnet", Program + "/Player.dll"] };

    /// <summary>Paths into the package have the same mark behind it.</summary>
    string Program => _folder.FullName + "/Games!";

    public void Dispose()
    {
        _player.Dispose();
        // Goes last, since the player's program lies in this folder.
        _folder.Delete(true);
    }

    [Fact]
    public void The_way_out_of_a_place_leads_on_also_in_the_scene_of_the_players_region()
    {
        string content = _folder.FullName + "/content", scenes = content + "/Assets/Scenes/output/", key = s_sources + "/game/signing.pem";
        Copy(PlayerProcess.ProgramFolder, Program);
        Copy(s_sources + "/content/", content);
        File.Copy(scenes + "Pond.engine", scenes + "Pond_Universal.engine");
        // Only the project's part of the path changes; what follows it stays, so the modules come
        // from the same kind of build as the running program.
        string modules = PlayerProcess.ProgramFolder.Replace("/src/Player/", "/game/Game.Main/");
        Assert.Equal((0, ""), UpdateToolTests.Run("Content", "build", content, Program + "/content", "--code", modules, "--key", key));
        Assert.Equal((0, ""), UpdateToolTests.Run("Publisher", Program + "/content", key, Program + "/content/published"));

        _player.AllowConsole();
        using var game = new PlayedGame(_player, null, "--headless", "--account", "Ash");
        game.Arrive("Clearing");
        game.Ask($"cs.rscall PlumeGame.LevelLoadingStateBase ChangeState \"{(int)GameStateId.World},null\" Plugins.AOT");
        game.Arrive("Pond_Universal");
        game.Leave("Pond_Universal");
        game.Arrive("Clearing");
        Assert.Equal("", game.Errors);
    }

    /// <summary>
    /// With cp -r the target becomes the copy only while it does not exist yet; otherwise the
    /// source would land inside it.
    /// </summary>
    static void Copy(string from, string to)
    {
        using Process copy = Process.Start("cp", ["-r", from, to]);
        copy.WaitForExit();
        Assert.Equal(0, copy.ExitCode);
    }
}
