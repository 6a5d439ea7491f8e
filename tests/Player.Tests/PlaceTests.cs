/*
 * Drives the real game as a process of its own and changes places in it, to check light, memory,
 * walking, damaged copies, killed unpacking and sound. A test writes the console's setting, starts
 * a PlayedGame, and from then on gives orders and reads state by text commands to the game's
 * console. Places are changed by calling ChangeState through that console; since the call does not
 * wait for the new place, a wait for its name must follow before anything there is used.
 */
using System;
using System.Globalization;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Text.RegularExpressions;
using System.Threading;
using PlumeGame;

namespace Player.Tests;

public sealed class PlaceTests : IDisposable
{
    /// <summary>Megabytes that may lie in the heap until the next collection. A place that stays would be more, ten times.</summary>
    const double MostGarbage = 8;
    /// <summary>
    /// Also the measure for leaks: a count that grows by one with each way grows by ten, which the
    /// bound of Ways - 1 rejects.
    /// </summary>
    const int Ways = 10;

    /// <summary>
    /// The test framework makes a new object of this class for each test, so no test finds the home
    /// of another.
    /// </summary>
    readonly PlayerProcess _player = new();

    /// <summary>
    /// Runs after the game of the test is disposed, kills what still runs and then deletes the
    /// home.
    /// </summary>
    public void Dispose() => _player.Dispose();

    /// <summary>It was taken out of a tree, where most of them are too far away to shine.</summary>
    [Fact]
    public void The_lantern_on_the_heros_hat_lights_his_way_after_he_was_elsewhere()
    {
        // Must come before the start: the constructor of PlayedGame waits until the game announces
        // its console.
        _player.AllowConsole();
        using var game = new PlayedGame(_player, null, "--headless", "--account", "Ash");
        WaitForPlace(game, "Clearing");
        game.PickAcorns(5);
        for (int i = 0; i < 2; i++) GoToPondAndBack(game);
        game.Ask("app.debug.go.select Hero");
        // The instances of a template are numbered.
        for (int i = 1; i < 30; i++) game.Ask($"app.debug.go.select -Model/slot_rh/Lantern(Clone){i}/Light");
        // The dump is looked for in the log files, not in the answer, so the next step reads them
        // until it is there.
        game.Ask("app.debug.go.dump");
        string log = "";
        // Each look replaces the text in log, so the check below sees the very text that ended the
        // wait.
        game.WaitFor("what is told of the lantern", () => (log = string.Concat(
            Directory.GetFiles($"{_player.Home}/plume/android/files/Log", "*", SearchOption.AllDirectories).Select(File.ReadAllText))).Contains("Component: Light:"));
        // The line's end belongs to what is sought: without it, 1.5 would fail but 10 or 12 would
        // pass.
        Assert.Contains("bounceIntensity = 1\n", log.ReplaceLineEndings("\n"));
    }

    [Fact]
    public void Ten_ways_to_the_pond_and_back_leave_the_same_bundles_files_and_memory()
    {
        _player.AllowConsole();
        using var game = new PlayedGame(_player, null, "--headless", "--account", "Ash");
        WaitForPlace(game, "Clearing");
        game.Ask("cs.rset Engine.Application targetFrameRate 2000 Engine");

        // The first ways fill the pools.
        for (int i = 0; i < 3; i++) GoToPondAndBack(game);
        // Read before CloseUnused here and after the ten ways alike, so garbage counts both times
        // and MostGarbage has to allow for it.
        double heap = UsedHeap();
        CloseUnused();
        (string bundles, string assets, int loads, int files) = (OpenBundles(), AssetMemory(), Loads(), OpenFiles());

        for (int i = 0; i < Ways; i++) GoToPondAndBack(game);
        Assert.InRange(UsedHeap(), 0, heap + MostGarbage);
        CloseUnused();
        // Bundles and files may go later than the list settles, so both are asked again until they
        // match the first measurement.
        game.WaitFor("the end of the pond's bundles", () => OpenBundles() == bundles && OpenFiles() == files);
        Assert.Equal(assets, AssetMemory());
        Assert.Equal("", game.Errors);
        // Starting from 200, up to 209 pass; one left behind by each way would give 210.
        Assert.InRange(Loads(), 0, loads + Ways - 1);

        // What nobody uses is kept for a while; told to go, it goes over some frames.
        void CloseUnused()
        {
            game.Ask("cs.rscall Morvek.Core.AssetMemoryProfilerMethods FullGC \"true\" Assembly-Host");
            string seen = "";
            // The left side is read before the assignment on the right, so this compares the last
            // look with the new one. It ends when two looks, 300 ms apart, list the same bundles.
            game.WaitFor("the end of unused bundles", () =>
            {
                Thread.Sleep(300);
                return seen == (seen = OpenBundles());
            });
        }

        // Only what stands before the first colon of a line is compared; whatever follows it may
        // differ.
        string OpenBundles() => string.Join(' ', game.Ask("bundles").Split('\n').Select(static line => line.Split(':')[0]));
        // Music comes when it comes, and stays for the next time.
        string AssetMemory() => string.Join('\n', game.Ask("memory").Split("[Assets]")[1]
            .Split('\n').Where(static line => !line.StartsWith("Total") && !line.StartsWith("AudioClip")));
        // Several can stand for one asset. Those of sounds come and go; one that each way leaves would show.
        int Loads() => int.Parse(Regex.Match(game.Ask("counts"), @"assets (\d+)").Groups[1].Value, CultureInfo.InvariantCulture);
        double UsedHeap() => double.Parse(Regex.Match(game.Ask("memory"), @"HostUsedSize = ([\d.]+) MB").Groups[1].Value, CultureInfo.InvariantCulture);
        // Each entry in fd is a link to an open file. Only the link itself is followed, and its
        // target's name must end in .ab, so sockets and other files do not count.
        int OpenFiles() => Directory.GetFiles($"/proc/{game.ProcessId}/fd")
            .Count(static file => File.ResolveLinkTarget(file, false)?.Name.EndsWith(".ab", StringComparison.Ordinal) == true);
    }

    /// <summary>It lies askew in its place, so no key leads along its edges.</summary>
    [Fact]
    public void The_hero_walks_along_the_end_of_the_landing()
    {
        _player.AllowConsole();
        using var game = new PlayedGame(_player, null, "--headless", "--account", "Ash");
        game.Arrive("Clearing");
        game.Ask($"cs.rscall PlumeGame.LevelLoadingStateBase ChangeState \"{(int)GameStateId.World},null\" Plugins.AOT");
        game.Arrive("Pond");
        // Only X ends this first walk, once it lies between -0.1 and 0.5; the second walk then
        // goes on until Z is above -2.
        game.Walk(static map => MathF.Abs(map.Hero.X - 0.2f) < 0.3f ? null : (0.2f, -4.9f));
        game.Walk(static map => map.Hero.Z > -2 ? null : (0.3f, -1.8f));
        // Going to both ends four times shows that he does not get caught on the way in a later
        // round.
        for (int i = 0; i < 4; i++)
        {
            (float left, float end) = HoldUntilStill(Keysym.Up, Keysym.Left);
            (float right, float last) = HoldUntilStill(Keysym.Right);
            // From 0.0 he must get beyond 1.3; a hero who sticks at the slanting edge stops
            // sooner.
            Assert.True(right - left > 1.3f, $"From {left} {end} he gets to {right} {last}.");
        }

        (float X, float Z) HoldUntilStill(params Keysym[] keys)
        {
            (float X, float Z) seen = default;
            game.Hold(keys);
            // Still means the same spot in two looks 300 ms apart. The keys stay down meanwhile,
            // so it is the edge that stops him.
            game.WaitFor("the edge", () =>
            {
                Thread.Sleep(300);
                return seen == (seen = Map.Read(game.Ask("place"))!.Hero);
            });
            game.Hold();
            return seen;
        }
    }

    /// <summary>The copy from which the scene is read; what it is made of is whole.</summary>
    [Fact]
    public void A_place_whose_copy_on_the_device_is_damaged_says_so_and_opens_the_next_time()
    {
        _player.AllowConsole();
        using var game = new PlayedGame(_player, null, "--headless", "--account", "Ash");
        game.Arrive("Clearing");
        Go(GameStateId.World);
        game.Arrive("Pond");
        Go(GameStateId.Lobby);
        game.Arrive("Clearing");
        // Sought by content, after a first visit to the Pond. Single throws unless exactly one
        // file holds the scene's path.
        string copy = Directory.GetFiles(_player.Home + "/plume/android/files/__cache__")
            .Single(static file => File.ReadAllBytes(file).AsSpan().IndexOf("Assets/Scenes/output/Pond.engine"u8) >= 0);
        // The game still runs and may have the file open, hence the sharing. Open keeps the
        // content, so only bytes 100 to 119 become zero.
        using (var file = new FileStream(copy, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
        {
            file.Position = 100;   // within the scene
            file.Write(new byte[20]);
        }
        Go(GameStateId.World);
        game.Read("This place does not open");
        game.Click("No");
        game.Arrive("Clearing");
        // Nothing was repaired by the test in between, so the game itself must have got a whole
        // copy.
        Go(GameStateId.World);
        game.Arrive("Pond");

        // Hides the method of the class and does not wait, since the way to the damaged place
        // never ends there.
        void Go(GameStateId state) => game.Ask($"cs.rscall PlumeGame.LevelLoadingStateBase ChangeState \"{(int)state},null\" Plugins.AOT");
    }

    [Fact]
    public void A_game_that_was_killed_while_it_took_a_bundle_out_of_its_package_is_whole_the_next_time()
    {
        _player.AllowConsole();
        string bundles = _player.Home + "/plume/android/files/StreamingAssets/AssetBundles";
        // Started without PlayedGame, whose constructor would wait for the console while the
        // unpacking goes on.
        _player.Start("none", "--headless", "--account", "Ash", "--frames", "1000000");
        // The first file that appears ends the wait, so that the kill comes as early as possible.
        Assert.True(SpinWait.SpinUntil(() => Directory.Exists(bundles) && Directory.EnumerateFiles(bundles).Any(), 60_000),
            "The game took no bundle out of its package.");
        _player.Kill();
        // The block ends the game before the files are measured.
        using (var game = new PlayedGame(_player, null, "--headless", "--account", "Ash"))
        {
            game.Arrive("Clearing");
            Assert.Equal("", game.Errors);
        }
        // Some have come with an update.
        using ZipArchive package = ZipFile.OpenRead(PlayerProcess.ProgramFolder + "content/base.apk");
        using ZipArchive update = ZipFile.OpenRead(PlayerProcess.ProgramFolder + "content/updates/2.apk");
        FileInfo[] files = new DirectoryInfo(bundles).GetFiles("*.ab");
        Assert.NotEmpty(files);
        // Lengths alone are compared, which shows a file that was cut short. A file in neither
        // archive fails the test too.
        Assert.All(files, file => Assert.Equal((Find(package, file) ?? Find(update, file))!.Length, file.Length));

        static ZipArchiveEntry? Find(ZipArchive archive, FileInfo file) => archive.GetEntry("assets/AssetBundles/" + file.Name);
    }

    /// <summary>All steps of the way, and all that was found there, used to begin in the moment in which the window was seen again.</summary>
    [Fact]
    public void What_happens_while_the_window_is_hidden_is_not_heard_later()
    {
        _player.AllowConsole();
        using var game = new PlayedGame(_player, null, "--headless", "--account", "Ash");
        game.Arrive("Clearing");
        // The line breaks on both sides make it exactly 3, not 13 or 30.
        game.WaitFor("music, ambience and fire", () => game.Ask("counts").Contains("\nsounds 3\n"));
        game.Ask("cs.rset Engine.AudioSettings paused true Engine");
        game.PickAcorns(1);
        // A sound that the picked acorn began during the pause would make the count 4.
        Assert.Contains("\nsounds 3\n", game.Ask("counts"));
    }

    /// <summary>
    /// Begins and ends in the Clearing, so it can be repeated without any preparation.
    /// </summary>
    static void GoToPondAndBack(PlayedGame game)
    {
        Go(game, GameStateId.World, "Pond");
        Go(game, GameStateId.Lobby, "Clearing");
    }

    static void Go(PlayedGame game, GameStateId state, string place)
    {
        game.Ask($"cs.rscall PlumeGame.LevelLoadingStateBase ChangeState \"{(int)state},null\" Plugins.AOT");
        WaitForPlace(game, place);
    }

    /// <summary>
    /// Looks only at the start of the answer, which is the place's name. Unlike Arrive it does not
    /// wait for the title to vanish.
    /// </summary>
    static void WaitForPlace(PlayedGame game, string name) =>
        game.WaitFor($"the place '{name}'", () => game.Ask("place").StartsWith(name, StringComparison.Ordinal));
}
