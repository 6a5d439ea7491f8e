/*
 * Runs a small game in a child process and judges the launcher by the lines that the process
 * printed. LaunchedDevice keeps the files between launches, so a test tells its story by the order
 * of its calls: launch, change the package or the working copies, launch again. The first launch
 * lays out the copies that the later steps damage or update, and so has to come first. Launch
 * itself asserts that the process ended with code 0, also where no game is expected to start.
 */
using System;
using System.IO;
using System.Linq;
using static Launcher.Tests.Launch.LaunchScenario;

namespace Launcher.Tests.Launch;

public sealed class LaunchTests : IDisposable
{
    static readonly string s_engine = Engine.Application.engineVersion;
    static readonly string[] s_gameCalls =
    [
        "Create [BehaviourEntry]", "Awake Sprout", "Update",
        // The temporary camera has gone, and nothing else with it.
        "launcher: Transform BehaviourEntry BehaviourCallback_OnGUI",
        "OnApplicationPause True", "OnApplicationPause False", "clock: True True",
    ];
    static readonly string[] s_end = ["OnApplicationQuit", "OnDestroy"];
    /// <summary>
    /// 10200 is left out, as it comes only in a start that clears the caches; the first test tells
    /// such starts by it.
    /// </summary>
    static readonly string[] s_loading = ["10300", "11000", "11100", "11180", "11200"];

    /// <summary>
    /// xUnit makes a new instance of the class for each test and disposes of it afterwards, so no
    /// test sees the device of another.
    /// </summary>
    readonly LaunchedDevice _device = new();

    public void Dispose() => _device.Dispose();

    [Fact]
    public void Caches_are_cleared_once_for_each_build_and_when_the_game_asks()
    {
        // The package gives its version as 1.2, and the launcher tells it with three parts.
        string build = "build: G|1.2.0|" + s_engine;
        string[] first = _device.Launch(KeysOfAnOlderBuild, French);
        // The id is not known beforehand, so it is taken from the first launch, checked for its
        // form and then expected again from the second.
        string device = Assert.Single(first, static line => line.StartsWith("device: ", StringComparison.Ordinal));
        Assert.Matches("^device: [0-9a-f]{32}$", device);
        Assert.Equal(["10100", "10200", .. s_loading, .. s_gameCalls, "keys: a^-^", build, "language: fr", device, .. s_end], first);
        Assert.Equal(["DBConfig.png", "Game.Main.png", "m0.png"], Directory.GetFiles(_device.Images).Select(Path.GetFileName).Order());

        // The working copies serve now; language and id stay what they were.
        _device.Install(withCode: false);
        // The request to clear shows no 10200 in this launch; it takes effect at the next start,
        // which therefore needs a package with code.
        Assert.Equal(["10100", .. s_loading, .. s_gameCalls, "keys: a^-^", build, "language: fr", device, .. s_end], _device.Launch(AskForClearCaches));

        _device.Install(withCode: true);
        Assert.Contains("10200", _device.Launch());
        // Another build string counts as a new build: 10200 comes in its first start and is absent
        // from its second.
        string[] debug = _device.Launch(DebugBuild);
        Assert.Contains("10200", debug);
        Assert.Contains("build: G|1.2.0|dev|" + s_engine, debug);
        Assert.DoesNotContain("10200", _device.Launch(DebugBuild));
    }

    [Fact]
    public void A_damaged_working_copy_is_replaced_and_never_run()
    {
        _device.Launch();
        string module = _device.Images + "/Game.Main.png";
        byte[] whole = File.ReadAllBytes(module), damaged = [.. whole];
        // One flipped bit leaves the length as it was, so only a check of the content can notice
        // it.
        damaged[^100] ^= 1;
        File.WriteAllBytes(module, damaged);
        Assert.Contains("Update", _device.Launch());
        Assert.Equal(whole, File.ReadAllBytes(module));

        File.WriteAllBytes(module, damaged);
        // With no code in the package there is nothing to restore the module from, and the game
        // must stay away rather than run the damaged copy.
        _device.Install(withCode: false);
        Assert.DoesNotContain("Awake Sprout", _device.Launch());
    }

    [Fact]
    public void When_an_update_lacks_code_the_installed_code_runs()
    {
        _device.Launch();
        _device.BreakUpdate();
        // The second start shows that the first one left a state from which the installed code
        // still runs.
        for (int i = 0; i < 2; i++) Assert.Contains("Awake Sprout", _device.Launch());
    }

    [Theory]
    [InlineData("[]")]
    [InlineData("""["DBConfig", "Game.Mian"]""")]
    public void When_the_settings_of_an_update_do_not_name_the_code_the_installed_code_runs(string modules)
    {
        _device.Launch();
        _device.UpdateSettings(modules);
        Assert.Contains("Awake Sprout", _device.Launch());
    }

    [Fact]
    public void Updated_code_that_cannot_start_the_game_is_left_aside_for_some_starts()
    {
        _device.Launch();
        // Digests and signature match this code, so it passes the checks and fails only when the
        // game is to start.
        _device.UpdateToCodeWithoutGame();
        Assert.DoesNotContain("Awake Sprout", _device.Launch());
        // One failed start, five with the installed code, then the seventh tries the update again
        // and fails as before.
        for (int i = 0; i < 5; i++) Assert.Contains("Awake Sprout", _device.Launch());
        // The reason may be gone by now.
        Assert.DoesNotContain("Awake Sprout", _device.Launch());
    }

    /// <summary>The game of these tests never does. When also the installed code does not get there, it is the data that is to blame.</summary>
    [Fact]
    public void An_update_with_which_the_game_hangs_before_it_looks_for_the_next_one_is_left_aside()
    {
        _device.Launch();
        _device.Update();
        // A player in a hurry, and one who starts several games at once, keep the update.
        for (int i = 0; i < 2; i++) _device.Launch();
        // The held file is opened without sharing, so these starts cannot get at it. It must exist
        // already, which the launches before see to.
        using (_device.HoldAsAnotherGame())
        {
            for (int i = 0; i < 2; i++) _device.Launch(Vanish);
        }
        for (int i = 0; i < 2; i++) _device.Launch(Vanish);
        // The choice is made when a start begins: the vanished starts have changed nothing yet,
        // and the next one falls back.
        Assert.False(_device.HasFallenBack);
        Assert.Contains("Awake Sprout", _device.Launch());
        Assert.True(_device.HasFallenBack);
        Assert.True(_device.HasUpdate);
        // The installed code has not got there either, so this start drops the data of the update
        // as well.
        Assert.Contains("Awake Sprout", _device.Launch());
        Assert.False(_device.HasUpdate);
    }

    [Fact]
    public void The_first_start_of_a_new_build_already_has_its_languages()
    {
        _device.Launch(French);
        _device.UpdateLanguages();
        // The updated list has only zh, so the wish for French is not met. The debug build then
        // clears that list, and the package's own, with fr, serves in the same start.
        Assert.Contains("language: zh", _device.Launch(French));
        Assert.Contains("language: fr", _device.Launch(French, DebugBuild));
    }

    [Fact]
    public void The_game_hears_that_it_was_hidden_while_it_loaded()
    {
        string[] lines = _device.Launch(Hide);
        // Without Hide, Update follows Awake directly; the pause has to be delivered between the
        // two.
        Assert.Equal(["Awake Sprout", "OnApplicationPause True", "Update"], lines.SkipWhile(static line => line != "Awake Sprout").Take(3));
    }

    [Fact]
    public void Without_a_permission_that_it_needs_the_game_ends()
    {
        string[] lines = _device.Launch(DenyPermission);
        Assert.DoesNotContain("11000", lines);
        Assert.DoesNotContain("Awake Sprout", lines);
    }

    [Fact]
    public void A_quit_while_it_loads_starts_no_game_and_harms_no_later_start()
    {
        string[] broken = _device.Launch(QuitWhileLoading);
        Assert.DoesNotContain("11200", broken);
        Assert.DoesNotContain("Awake Sprout", broken);
        Assert.Contains("Update", _device.Launch());
    }
}
