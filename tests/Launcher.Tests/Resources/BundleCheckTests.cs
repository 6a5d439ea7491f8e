/*
 * Runs RuntimeAssetBundleChecker over four small bundles in the writable AssetBundles folder and
 * judges it by its log. The constructor writes the bundles and hooks the log, Check sets the
 * preference that asks for a run and waits for its end, and Dispose takes everything back.
 */
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Launcher.Tests.Resources;

public sealed class BundleCheckTests : ResourceTest
{
    sealed class Runner : Behaviour;

    readonly string _bundles;
    readonly Runner _runner;
    readonly List<string> _log = [];
    /// <summary>
    /// Kept from before the test, so that Dispose can restore the console log setting.
    /// </summary>
    readonly bool _isConsoleLogOn = UDebug.enabled;

    public BundleCheckTests()
    {
        _bundles = Directory.CreateDirectory(ProjectPath.writableStreamingAssets + "/AssetBundles").FullName;
        _runner = new GameObject("start").AddComponent<Runner>()!;
        LogFile.logHook += Note;
        foreach (string id in (string[])["a1", "a2", "a3", "ae"]) File.WriteAllBytes($"{_bundles}/{id}.ab", MakeBundle($"Assets/{id}.txt", id));
    }

    public override void Dispose()
    {
        LogFile.logHook -= Note;
        UDebug.enabled = _isConsoleLogOn;
        EngineObject.DestroyImmediate(_runner.gameObject);
        Directory.Delete(_bundles, true);
        base.Dispose();
    }

    void Note(LogFile.EngineLogArgs args) => _log.Add(args.message ?? "");

    /// <summary>
    /// Without a request no closing log line will come, so 0 must not wait for one. The last step
    /// gives the checker's component a frame to disappear.
    /// </summary>
    void Check(int wanted)
    {
        LocalPrefs.SetInt("__FULLCHECK_ALL_ASSETBUNDLES", wanted);
        _runner.StartRoutine(RuntimeAssetBundleChecker.ProcessDebugPhase(_runner.gameObject, null));
        if (wanted != 0) StepUntil(() => _log.Contains("RuntimeAssetBundleChecker done."));
        _host.Step(0);
    }

    [Theory]
    [InlineData("AssetBundleManifest", "Assets/a1.txt Assets/a3.txt")]
    [InlineData("AssetBundleManifest_Debug", "Assets/a3.txt Assets/a1.txt")]
    public void All_bundles_but_scenes_and_those_that_miss_another_are_loaded_once(string manifest, string expected)
    {
        // a2 is left out because af has no file, and ae because of its etype. a1 is both an
        // asset's bundle and a dependency of a3, but must be loaded a single time.
        File.WriteAllText($"{_bundles}/{manifest}.json", """
            {"assets": {"Assets/a3.txt": "a3", "Assets/a2.txt": "a2", "Assets/a1.txt": "a1"},
             "bundles": {"a1": {}, "a2": {"deps": ["a1", "af"]}, "a3": {"deps": ["a1"]}, "ae": {"etype": 14}}}
            """);
        Check(1);
        const string Loaded = "AssetBundle.LoadAsset: '";
        // Cuts the asset path out of each log line: "AssetBundle.LoadAsset: 'Assets/a1.txt'" gives
        // Assets/a1.txt. Repeated lines stay in the list, so a double load makes the comparison
        // fail.
        string[] loaded =
            [.. _log.Where(static line => line.Contains(Loaded)).Select(static line => line[(line.IndexOf(Loaded) + Loaded.Length)..].TrimEnd('\''))];
        Assert.Equal(expected.Split(' ').Order(), loaded.Order());
        Assert.Contains("AssetBundle not found at path: 'AssetBundles/af.ab'", _log);
        // The request is used up by the run, so the next start does not check again.
        Assert.Equal(0, LocalPrefs.GetInt("__FULLCHECK_ALL_ASSETBUNDLES"));
        Assert.False(Directory.Exists(Application.persistentDataPath + "/__ab_tmp_cache__"));
        Assert.Null(_runner.GetComponent<RuntimeAssetBundleChecker>());
    }

    [Fact]
    public void Nothing_is_checked_unless_somebody_asked_for_it()
    {
        Check(0);
        Assert.Null(_runner.GetComponent<RuntimeAssetBundleChecker>());
    }
}
