/*
 * Checks, against the installed bundles, how the package reader, the bundle files copied to the
 * device and the loaders that open them work together. xUnit makes a new instance for each test,
 * so _bundles loads the manifest and opens the package reader before the test body runs, and its
 * Dispose closes both and deletes the writable folder afterwards. That Dispose asserts that the
 * first close of the reader succeeds, so a test that closes it has to set it up again.
 * Asynchronous loads are driven by _bundles.Step and StepUntil, which a test must call before it
 * looks at the result.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using PlumeGame;

namespace Game.Tests.Packages;

public sealed class PatchLoaderTests : IDisposable
{
    const string Pond = "Assets/Scenes/output/Pond.engine";

    readonly InstalledBundles _bundles = new();

    public void Dispose() => _bundles.Dispose();

    [Fact]
    public void A_place_comes_out_of_the_package_with_all_that_stands_in_it()
    {
        // The level check takes the key of the map while the asset check takes the path of the
        // scene, so the key is looked up through Mapres.
        int pond = DBConfig.Maps.GetKeys(null)!.Find(static place => DBConfig.Maps.Get(place, false)!.Mapres == "Pond");
        Assert.True(PatchLoader.CheckAssetIsReady(Pond) && PatchLoader.CheckLevelAssetIsReady(pond));
        Assert.False(PatchLoader.CheckLevelAssetIsReady(-1));
        AssetReference place = AssetLoader.LoadScene(Pond, null, async: true)!;
        _bundles.StepUntil(static () => GameObject.Find("/SceneRoot") != null);
        MeshFilter[] things = GameObject.Find("/SceneRoot")!.GetComponentsInChildren<MeshFilter>();
        Assert.NotEmpty(things);
        Assert.All(things, static thing => Assert.True(thing.sharedMesh != null, thing.name));
        Assert.All(things, static thing => Assert.True(thing.GetComponent<MeshRenderer>()!.sharedMaterial?.shader != null, thing.name));

        // Whole under its own name, or not there at all.
        string[] files = Directory.GetFiles(InstalledBundles.Folder);
        Assert.All(files, static file => Assert.EndsWith(".ab", file));
        place.Dispose();
        // The scene is switched and stepped once here so that the place is left before the
        // teardown closes the bundles.
        SceneManager.LoadScene("Off");
        _bundles.Step();
    }

    [Theory]
    [InlineData(0, "no bundle")]
    [InlineData(-1, "a bundle that breaks off")]
    [InlineData(-40, "an asset that cannot be read")]
    public void A_damaged_bundle_on_the_device_is_taken_out_of_the_package_again(int from, string damage)
    {
        const string Path = "Assets/Resources/UI/AcornCounter.prefab";
        var bundle = ABMApi.GetAssetBundleManifest()!.Find(Path)!;
        string name = $"{bundle.id}_{bundle.fileHash}.ab", file = $"{InstalledBundles.Folder}/{name}";
        // Unpacked synchronously, so that there is a complete file on the device to read and then
        // damage.
        Assert.True(PatchLoader.zipReader!.Unzip(name, InstalledBundles.Folder, 0, async: false));
        byte[] whole = File.ReadAllBytes(file), damaged = [.. whole];
        // -1 cuts the file to its first half. The other values overwrite 20 bytes with ones: 0
        // hits the very beginning, and -40 in a file of 1000 bytes hits 960 to 979, which leaves
        // the length and the beginning intact.
        if (from == -1) damaged = damaged[..(damaged.Length / 2)];
        else damaged.AsSpan(from < 0 ? damaged.Length + from : 0, 20).Fill(1);
        File.WriteAllBytes(file, damaged);
        Assert.False(ABMApi.Load(Path, null, AssetLoadFlag.None).IsNull(), damage);
        // A load that merely went round the damaged file would pass the line before; equal bytes
        // show that the file itself was replaced.
        Assert.Equal(whole, File.ReadAllBytes(file));
    }

    /// <summary>The scene is only read after its bundle has opened.</summary>
    [Fact]
    public void A_place_whose_copy_on_the_device_is_damaged_opens_the_next_time()
    {
        // Which carries out what the loader puts off.
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        // Loading the bundle puts its copy on the device, which is then damaged in place.
        HandleRef<AssetObject> bundle = ABMApi.Load(Pond, null, AssetLoadFlag.None);
        var info = ABMApi.GetAssetBundleManifest()!.Find(Pond)!;
        string copy = Morvek.Pylonix.AssetBundleCache.MakeCachedFilePath($"/{info.id}_{info.fileHash}.ab");
        // Shared for reading and writing because the bundle is still loaded and may have the same
        // file open.
        using (var file = new FileStream(copy, FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
        {
            file.Position = 100;   // within the scene
            file.Write(new byte[20]);
        }
        // The handle is given up so that the next load has to open the damaged file instead of
        // using the bundle in memory.
        AssetObject.Delete(ref bundle);
        // The first pass meets the damage and must not open the place; the second must find a good
        // copy and open it.
        foreach (bool opens in (bool[])[false, true])
        {
            // The callback answers on failure too, so it is waited for rather than the scene,
            // which would never come in the first pass. The reference is disposed at the end of
            // each pass, before the next load.
            bool isAnswered = false;
            using AssetReference? place = AssetLoader.LoadScene(Pond, null, async: true, (_, _) => isAnswered = true);
            _bundles.StepUntil(() => isAnswered);
            Assert.Equal(opens, SceneManager.GetActiveScene().path == Pond);
        }
        SceneManager.LoadScene("Off");
        _bundles.Step();
    }

    [Fact]
    public void A_bundle_that_is_nowhere_is_told_once()
    {
        const string Path = "Assets/Resources/UI/AcornCounter.prefab";
        using var log = new LogNotes();
        var bundle = ABMApi.GetAssetBundleManifest()!.Find(Path)!;
        Hash128 hash = bundle.fileHash;
        // The hash is part of the file name, so changing it in the manifest entry makes the load
        // look for a file that neither the device nor the package has. It is put back right after
        // the load.
        bundle.fileHash = default;
        Assert.True(ABMApi.Load(Path, null, AssetLoadFlag.None).IsNull());
        bundle.fileHash = hash;
        string[] errors = log.TakeErrors();
        // Two equal messages would give 2 against 1 and fail, with the messages shown.
        Assert.True(errors.Length == errors.Distinct().Count(), string.Join('\n', errors));
    }

    [Fact]
    public void What_a_killed_game_left_unfinished_goes()
    {
        string old = $"{InstalledBundles.Folder}/1.ab.x.part", fresh = $"{InstalledBundles.Folder}/2.ab.x.part";
        Directory.CreateDirectory(InstalledBundles.Folder);
        foreach (string file in (string[])[old, fresh]) File.WriteAllText(file, "half");
        // Both files have the ending of an unfinished copy and differ in age alone: two minutes is
        // old enough to be removed, while one just written may still be in use and stays.
        File.SetLastWriteTimeUtc(old, DateTime.UtcNow.AddMinutes(-2));
        // The leftovers are removed while the reader is set up, so it is closed and opened once
        // more.
        PatchLoader.ClosePkgReader();
        Assert.True(PatchLoader.SetupPkgReader());
        Assert.Equal((false, true), (File.Exists(old), File.Exists(fresh)));
        File.Delete(fresh);
    }

    [Fact]
    public void Readiness_is_what_the_game_knows_else_what_the_device_or_its_package_has()
    {
        string id = ABMApi.GetAssetBundleManifest()!.Find(Pond)!.id;
        // It lies in the package only.
        Assert.Equal((true, false), (PatchLoader.CheckBundleIsReady(id), PatchLoader.CheckBundleIsReady("none")));
        Assert.False(PatchLoader.isAppDownloadable);
        // What the game knows goes before what is there: the bundle in the package becomes
        // unready, and "none" becomes ready though no file exists. The key in capitals shows that
        // case does not matter.
        PatchLoader.MoveBundleInfos(
            new Dictionary<string, PatchLoader.PatchRuntimeInfo> { [id.ToUpperInvariant()] = new(latest: false), ["none"] = new(latest: true) });
        Assert.Equal((false, true), (PatchLoader.CheckBundleIsReady(id), PatchLoader.CheckBundleIsReady("none")));
        // PatchLoader is static, so an empty set replaces these infos before the next test.
        PatchLoader.MoveBundleInfos([]);
    }

    [Fact]
    public void A_file_that_a_worker_takes_out_is_waited_for_and_its_failure_told()
    {
        var bundle = ABMApi.GetAssetBundleManifest()!.Find(Pond)!;
        string name = $"{bundle.id}_{bundle.fileHash}.ab";
        using var reader = new PlumeGame.ZipReader(ProjectPath.dataPath, "assets/AssetBundles/");
        // The asynchronous call only says that the work was accepted. The synchronous call for the
        // same name returns once the file is there, which the next assertion relies on.
        Assert.True(reader.Unzip(name, InstalledBundles.Folder, 0, async: true) && reader.Unzip(name, InstalledBundles.Folder, 0, async: false));
        Assert.True(File.Exists($"{InstalledBundles.Folder}/{name}"));
        // A missing file is accepted as well; its failure comes out in the synchronous call that
        // follows.
        Assert.True(reader.Unzip("none.ab", InstalledBundles.Folder, 0, async: true));
        Assert.False(reader.Unzip("none.ab", InstalledBundles.Folder, 0, async: false));
        reader.Dispose();
        // A disposed reader refuses work instead of throwing. The using declaration disposes it a
        // second time at the end, which must do no harm.
        Assert.False(reader.Unzip(name, InstalledBundles.Folder, 0, async: false));
    }
}
