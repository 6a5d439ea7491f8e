/*
 * Tests the downloads of DefaultResources against a local web server: expansion packages, single
 * bundles listed in a version manifest, and preloaded bundles. A test puts files on the server,
 * starts the service with its address, and steps the host until a condition holds. Replacing a
 * file on the server in between turns a failing download into a good one. Results are read through
 * StreamingAssetsLoader and the static usability hook of ABMApi, while failures are counted in a
 * runtime preference.
 */
using System.Linq;
using System.Security.Cryptography;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.PatchSystem;
using Morvek.Pylonix;

namespace Launcher.Tests.Resources;

public sealed class DownloadTests : ResourceTest
{
    /// <summary>
    /// The preference in which failed downloads are counted; the tests read it to learn of a
    /// failure.
    /// </summary>
    const string FailureCount = "LAUNCHER_DOWNLOAD_FAILED";

    readonly BundleServer _server = new();

    /// <summary>
    /// The service is shut down before the server it talks to. The usability hook is static and
    /// would otherwise reach into the next test.
    /// </summary>
    public override void Dispose()
    {
        base.Dispose();
        _server.Dispose();
        ABMApi.Func_GetAssetBundleUsablity = null;
    }

    [Fact]
    public void A_failed_package_holds_the_start_only_for_a_while_and_is_tried_again()
    {
        _server.Files["/AssetBundles/DefaultAssetBundleManifest.json"] = "{}"u8.ToArray();
        // Another one failed already, else the loading would be over before this one does.
        EngineAPIWrapperBase.RuntimePrefsAPI.Set(FailureCount, 1);
        DefaultResources service = StartService(_server.Url);
        byte[] package = MakeZip(("x.ab", [1, 2, 3]));
        // One byte too many, so the package fails the size and hash checks although the server
        // delivers it.
        _server.Files["/p.zip"] = [.. package, 0];
        DefaultResources.StartExpasionPackageDownloading(
            service, "pack", "part", _server.Url + "/p.zip", retry: 1, checkSize: package.Length, checkHash: Digest(package));
        StepUntil(() => EngineAPIWrapperBase.RuntimePrefsAPI.TryGetValue(FailureCount, out int count) && count == 2);
        // One retry means two requests in all, and the two together raise the failure count by
        // just one, from 1 to 2.
        Assert.Equal(2, _server.Requests.Count(static name => name == "p.zip"));
        Assert.False(service.IsExpasionPackageDownloading());

        _server.Files["/p.zip"] = package;
        // 200 steps of 0.01 are 2 seconds, in which the start is still held back. Only later does
        // the service load, and the package, now correct, arrives by a further attempt.
        for (int i = 0; i < 200; i++) _host.Step(0.01);
        Assert.Equal(DefaultResources.Status.None, service.m_status);
        StepUntil(() => service.isLoaded, 1);
        StepUntil(() => service.IsContentReady("pack"));
        Assert.Equal([1, 2, 3], StreamingAssetsLoader.LoadBytes("AssetBundles/x.ab"));
        Assert.Equal(-2, StreamingAssetsLoader.GetPackageFileSize("AssetBundles/y.ab"));
    }

    /// <summary>The second download used to fail again and again, and to hold the start for it.</summary>
    [Fact]
    public void A_package_that_is_asked_for_twice_is_there_for_both()
    {
        DefaultResources service = StartService(_server.Url);
        _server.Files["/p.zip"] = MakeZip(("x.ab", [1, 2, 3]));
        // Both names share one address. With no retries a single failed download would show in the
        // failure count.
        foreach (string name in (string[])["first", "second"])
            DefaultResources.StartExpasionPackageDownloading(service, name, "part", _server.Url + "/p.zip", retry: 0);
        StepUntil(() => !service.IsExpasionPackageDownloading());
        Assert.True(service.IsContentReady("first") && service.IsContentReady("second"));
        Assert.False(EngineAPIWrapperBase.RuntimePrefsAPI.TryGetValue(FailureCount, out int count) && count > 0);
    }

    [Fact]
    public void A_bundle_of_the_server_is_usable_once_its_right_bytes_are_there()
    {
        byte[] file = [1, 2, 3, 4];
        AssetsVersionManifest manifest = AssetsVersionManifest.Read($$"""
            {"pathList": ["AssetBundles"], "extList": ["ab"], "assets": [
              {"name": "n1", "size": 4, "md5": "{{Digest(file)}}", "crc32": {{Crc32.Compute(file)}}, "path": 0, "ext": 0}]}
            """);
        // Wrong bytes of the right length: the size matches, so only the checksums can reject
        // them.
        _server.Files["/AssetBundles/n1.ab"] = [4, 3, 2, 1];
        DefaultResources service = StartService(_server.Url);
        service.PreloadFromManifest(manifest, DefaultResources.NetworkBundlesManifestFileName, """{"files": ["n1", "unknown"]}""", null);
        // n1 is listed but has not arrived, so it is 0. A bundle the service does not manage
        // counts as usable, and "unknown", which the manifest lacks, does no harm.
        Assert.Equal((0, 1), (ABMApi.Func_GetAssetBundleUsablity!("n1"), ABMApi.Func_GetAssetBundleUsablity("other")));
        // The size comes from the manifest, before any byte is downloaded; a file missing there
        // gives -1.
        Assert.Equal((4, -1), (StreamingAssetsLoader.GetPackageFileSize("AssetBundles/n1.ab"), StreamingAssetsLoader.GetPackageFileSize("AssetBundles/n2.ab")));

        using Dataset command = Dataset.FromPool(Dataset.Type.HashTable);
        command.Set("cmd", "download");
        command.Set("path", "AssetBundles/n1.ab");
        // Asking for a file that is still on its way returns the running task instead of a pointer
        // to its bytes.
        using (Dataset answer = StreamingAssetsLoader.RunPackageFileCommand(command)!)
        {
            Assert.Equal(("Web", 4L), (answer.Get<string>("location"), answer.Get<long>("size")));
            Assert.True(DeferredActionQueue.IsAlive(answer.Get<ID64>("taskId")));
        }
        // A second request proves that the first answer was rejected, and the bundle is still not
        // usable.
        StepUntil(() => _server.Requests.Count(static name => name == "n1.ab") == 2);
        Assert.Equal(0, ABMApi.Func_GetAssetBundleUsablity("n1"));
        _server.Files["/AssetBundles/n1.ab"] = file;
        StepUntil(() => ABMApi.Func_GetAssetBundleUsablity("n1") == 1);
        using (Dataset answer = StreamingAssetsLoader.RunPackageFileCommand(command)!) Assert.NotEqual(0, answer.Get<nint>("unsafePtr"));

        // The bundle manager tells of a bundle that closes; one that opens again at once needs the bytes.
        var bundle = new Morvek.Core.Internal.AssetBundleManifest.BundleInfo("n1");
        // With -1 the bytes stay in memory for a bundle that opens again; with 0 they are let go
        // and the bundle is no longer usable.
        AssetBundleManager._OnBundleUnload!(null!, false, bundle, -1);
        Assert.Equal(1, ABMApi.Func_GetAssetBundleUsablity("n1"));
        AssetBundleManager._OnBundleUnload(null!, false, bundle, 0);
        Assert.Equal(0, ABMApi.Func_GetAssetBundleUsablity("n1"));
        service.ReleaseNetworkBundles();
        Assert.Null(manifest.assets[0].userData);
    }

    [Fact]
    public void A_preloaded_bundle_is_opened_from_the_form_that_the_server_keeps()
    {
        _server.Files["/b/p1.ab"] = MakeBundle("Assets/Resources/Default/a.txt", "text");
        DefaultResources service = StartService(_server.Url);
        // The JSON maps an asset path to an address relative to the server. The service files the
        // holder under the asset path, and also maps the short resource path, without folder
        // prefix and extension, back to it.
        service.PreloadFromManifest(null, DefaultResources.PreloadBundlesManifestFileName, """{"Assets/Resources/Default/a.txt": "b/p1.ab"}""", _server.Url);
        IDefaultResources.AssetBundleHolder holder = service.preloaders!["Assets/Resources/Default/a.txt"];
        Assert.Equal("Assets/Resources/Default/a.txt", service.resPathToAssetPathMapping!["Default/a"]);
        // The holder drops its request once it is finished, so null means that the bundle can be
        // read.
        StepUntil(() => holder._request == null);
        Assert.Equal("text", holder._ab!.LoadAsset<TextAsset>("Assets/Resources/Default/a.txt")!.text);
        Assert.True(service.IsContentReady(_server.Url + "/b/p1.ab"));
    }

    /// <summary>
    /// The cases fit 262,144 bytes a second, rounded up to the next 30 seconds, with 60 as the
    /// least: 20 MiB needs 80 and gets 90, exactly 90 stays 90, and 23 MiB needs 92 and gets 120.
    /// </summary>
    [Theory]
    [InlineData(0, 60)]
    [InlineData(20 << 20, 90)]
    [InlineData(90 * 262_144, 90)]
    [InlineData(23 << 20, 120)]
    public void A_download_gets_the_time_that_a_slow_connection_needs(long size, int seconds) =>
        Assert.Equal(seconds, ResourceRequests.SuggestTimeout(size));

    static string Digest(byte[] file) => System.Convert.ToHexStringLower(MD5.HashData(file));
}
