/*
 * Builds small asset bundles on disk from the ids a test names, writes a manifest that links them,
 * and starts the bundle manager on it. A test calls Add for each bundle and then Open, which
 * writes and loads the manifest; afterwards the static helpers step frames and look into the
 * manager. The folder and the manager are static, so two stages must not live at the same time.
 * Dispose stops loading, closes the manager and deletes the folder.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Pylonix;

namespace Morvek.Tests;

/// <summary>Bundles of texts in the copy of the game's data, and the manager that loads them. All goes with the test.</summary>
sealed class BundleStage : IDisposable
{
    static readonly string s_folder = ProjectPath.writableStreamingAssets + "/AssetBundles";
    readonly Dictionary<string, string[]> _bundles = [];
    readonly Dictionary<string, int> _flags = [];
    readonly Dictionary<string, string> _names = [];

    public BundleStage()
    {
        TestHost.Get();
        Directory.CreateDirectory(s_folder);
        Setup.Initialize();
        ABMApi.Create();
    }

    public static AssetBundleManager Manager => AssetBundleManager.sharedInstance!;

    /// <summary>A bundle that holds a text, "id.txt", and a template, "id.prefab", or of another name, and needs others.</summary>
    public BundleStage Add(string id, string[]? needs = null, int flags = 0, bool withFile = true, string? name = null)
    {
        // The name must be noted before WriteFile runs, because that looks it up by id and throws
        // for an id that was not added.
        _names[id] = name ?? id;
        (_bundles[id], _flags[id]) = (needs ?? [], flags);
        // Without a file the manifest still lists the bundle, so a test gets one that is known but
        // cannot be opened yet.
        if (withFile) WriteFile(id);
        return this;
    }

    public void WriteFile(string id, bool isHidden = false)
    {
        var writer = new BundleWriter();
        writer.Add(new BundleEntry($"Assets/{_names[id]}.txt", nameof(TextAsset), id), Encoding.UTF8.GetBytes("text of " + id));
        writer.Add(new BundleEntry($"Assets/{_names[id]}.prefab", nameof(GameObject), "template " + id),
            Encoding.UTF8.GetBytes($$"""{"objects": [{"name": "{{id}}"}]}"""));
        byte[] container = writer.ToArray();
        if (isHidden) StoredBundle.Hide(container);
        File.WriteAllBytes(PathOf(id), isHidden ? [.. StoredBundle.MakePad(3), .. container] : container);
    }

    public void DeleteFile(string id) => File.Delete(PathOf(id));
    /// <summary>
    /// 100 characters are more than the 64 bytes at which a file is already refused for its length,
    /// so the content is what fails.
    /// </summary>
    public void BreakFile(string id) => File.WriteAllText(PathOf(id), new string('x', 100));

    public BundleStage Open()
    {
        WriteManifest();
        Assert.True(Manager.LoadManifest(s_folder + "/AssetBundleManifest.json", false));
        return this;
    }

    public void WriteManifest()
    {
        var json = new StringBuilder("{\"header\": {\"target\": \"Android\"}, \"assets\": {");
        json.AppendJoin(", ", _names.Select(static asset => $"\"Assets/{asset.Value}.txt\": \"{asset.Key}\", \"Assets/{asset.Value}.prefab\": \"{asset.Key}\""))
            .Append("}, \"bundles\": {");
        // Add("10", ["20"]) becomes "10": {"flags": 0, "deps": ["20"]}. Ids and names go in
        // unescaped, so they must hold no quotes or backslashes.
        json.AppendJoin(", ", _bundles.Select(bundle =>
            $"\"{bundle.Key}\": {{\"flags\": {_flags[bundle.Key]}, \"deps\": [{string.Join(", ", bundle.Value.Select(static id => $"\"{id}\""))}]}}"));
        File.WriteAllText(s_folder + "/AssetBundleManifest.json", json.Append("}}").ToString());
    }

    /// <summary>Frames, until the condition holds or something is wrong.</summary>
    public static void StepUntil(Func<bool> condition) =>
        Assert.True(TestHost.PassUntil(condition, static seconds => Step(1, seconds)), "it did not come in time");

    public static void Step(int frames = 1, double seconds = 0.01)
    {
        for (int i = 0; i < frames; i++)
        {
            ABMApi.Update();
            TestHost.Get().Step(seconds);
        }
    }

    /// <summary>
    /// Ids are read as hexadecimal, so "10" asks for bundle 0x10 and "a0" is valid too.
    /// </summary>
    public static int RefsOf(string id) => Manager.GetAssetBundleRef(Convert.ToUInt64(id, 16)).Item2;
    public static bool IsLoaded(string id) => Manager.GetLoadedAssetBundle(Convert.ToUInt64(id, 16)) != null;
    /// <summary>
    /// Gives null for an empty handle and also for an asset that is no text, so a test cannot tell
    /// the two apart here.
    /// </summary>
    public static string? Read(HandleRef<AssetObject> asset) => (asset.refvalue?.obj as TextAsset)?.text;

    public void Dispose()
    {
        // Loads are stopped and bundles closed before the folder goes, so that nothing still reads
        // from the files being deleted.
        AssetLoader.StopAllLoading();
        Manager.Close();
        ABMApi.ClearBundleCachedFiles();
        Directory.Delete(ProjectPath.writableStreamingAssets, true);
    }

    static string PathOf(string id) => $"{s_folder}/{id}.ab";
}
