/*
 * Builds the real content folder into a package and checks that the assets which are looked up by
 * path are in it, with the parts expected of them. The bundle is opened from its entry within
 * base.apk, so the build, the zip lookup and the bundle reader are all passed through on the way.
 * The package lies in a temporary folder that Dispose deletes after the test.
 */
using System;
using System.IO;
using System.Runtime.CompilerServices;
using Content;

namespace Engine.Tests;

/// <summary>The game asks for these by name; a missing one is only noticed when somebody needs it.</summary>
public sealed class BuiltinContentTests : IDisposable
{
    readonly string _output = Directory.CreateTempSubdirectory("builtin-").FullName;

    public void Dispose() => Directory.Delete(_output, true);

    [Fact]
    public void The_programs_own_assets_are_there()
    {
        TestHost.Get();
        new ContentBuild([Path.GetFullPath($"{Folder()}/../../../content")], _output).Run();
        using var zip = ZipPackage.Open($"{_output}/base.apk");
        var data = new BundleFileData($"{_output}/base.apk", zip.Find("assets/" + BuiltinAssets.FileName)!.FindData());
        var bundle = new AssetBundle(new BundleContents(BundleFile.Open(data), "the package", isInstalled: true));
        // Throws with the path, so that a failure names the asset that is missing rather than
        // ending in a cast or a null.
        EngineObject Load(string path) => bundle.LoadAsset($"Resources/Default/{path}") ?? throw new FileNotFoundException(path);

        Assert.NotNull(((GameObject)Load("UI/EventSystem.prefab")).GetComponent<EventSystem>());
        Assert.NotNull(((GameObject)Load("System/IngameDebugConsole.prefab")).GetComponent<IngameConsole>());
        Assert.NotNull(((GameObject)Load("System/RemoteInspectorServer.prefab")).GetComponent<RemoteConsole>());
        Assert.NotNull(((GameObject)Load("System/Main Camera.prefab")).GetComponent<Camera>());
        Assert.IsType<GameObject>(Load("PlaceHolder/VFX/PlaceHolder_VFXffect.prefab"));
        // The sound may be silent but must have a length, at least a hundredth of a second.
        Assert.InRange(((AudioClip)Load("Sound/empty_sound.wav")).length, 0.01f, 1);
        foreach (string group in new[] { "Music", "Ambient", "SFX", "UI", "Speech" })
            Assert.NotNull(((AudioMixer)Load("Sound/AudioMixer.mixer")).FindGroup("Master/" + group));

        var screen = ((GameObject)Load("UI/DefaultLoadingUI.prefab")).transform.Find("DefaultLoadingUI")!;
        // These are paths below the screen's transform, so a part that is renamed or moved to
        // another parent counts as missing.
        Assert.All(new[] { "BG", "Logo", "Text", "Text/Value", "Text/Progressor", "Version", "Fix", "Fix/Button", "Tips" }, part =>
            Assert.NotNull(screen.Find(part)));
        // Passing true includes inactive children, such as parts that are hidden at first.
        Assert.All(screen.GetComponentsInChildren<Image>(true), image => Assert.NotNull(image.sprite));
        Assert.All(screen.GetComponentsInChildren<global::Engine.Text>(true), text => Assert.NotNull(text.font));
        bundle.Unload(true);
    }

    /// <summary>
    /// The compiler fills in the path of this source file when no argument is given, so the content
    /// folder is found from the source tree and not from the working directory. Callers must leave
    /// the argument out.
    /// </summary>
    static string Folder([CallerFilePath] string file = "") => Path.GetDirectoryName(file)!;
}
