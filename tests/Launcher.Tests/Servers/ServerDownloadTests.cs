using System;
using System.Collections.Generic;
using System.Linq;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;
using Morvek.Tests;
using static Launcher.ServerListDataHelperAPI;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Launcher.Tests.Servers;

public class ServerDownloadTests : ServerListTest
{
    readonly ListServer _server = new();

    public override void Dispose()
    {
        _server.Dispose();
        base.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// The second argument goes in behind the server array, so it has to begin with a comma.
    /// </summary>
    static string List(string name, string more = "") =>
        $$"""
        {"appVersion":"1.2.0","status":"Published",
         "serverList":[{"name":"{{name}}","type":"Prod","status":"Normal","enable":true,"ip":"h","port":1}]{{more}}}
        """;

    /// <summary>
    /// Without an address the service works one out from the content root and the settings. With
    /// the 1 given here, a missing address is requested twice.
    /// </summary>
    void Download(string? url = null)
    {
        using Dataset.Value isRunning = DownloadServerList(url, 1)!;
        StepUntil(() => !isRunning.Get<bool>());
    }

    [Fact]
    public void The_list_lies_on_the_content_server_below_product_platform_region_group_and_version()
    {
        UseContentRoot(_server.Url);
        // The spaces around the group are there to be trimmed: the path below has a plain G.
        ServerListAddress.SaveOverridedInfoToGlobal(
            new() { overridedProductCode = "P", overridedPlatform = BuildPlatformGroup.Android, overridedRegion = "Japan", overridedGroup = " G " });
        string path = "/P/Android/Japan/G/1.2.0/ServerList.json";
        _server.Texts[path] = List("Remote", ""","devIds":{"t":"secret-device"}""");
        Download();
        Assert.Equal(["GET " + path], _server.Requests);
        Assert.Equal(["Remote"], Helper.data!.GetServerNameList());
        Assert.DoesNotContain(_log, line => line.Contains("secret"));

        // The version named by a fetched list leads to the next address. The version of a fallback
        // list is passed over, and the application's 1.2.0 is used again.
        Helper.data.appVersion = "1.2.3";
        Assert.Equal(_server.Url + "/P/Android/Japan/G/1.2.3/ServerList.json", GetServerListURL());
        (Helper.data.appVersion, Helper.data.fallback) = ("1.0.0", true);
        Assert.Equal(_server.Url + path, GetServerListURL());
        // The platform passed in goes before the overriding Android, and an empty root leaves a
        // relative path.
        Platform platform = Platform.WebGL;
        Assert.Equal("P/WebGL/Japan/G/9", ServerListAddress.GetCdnUrl(null, ref platform, cdnRoot: "", appVersion: "9"));
    }

    /// <summary>The operator has raised the version, but not in the list; an update has moved the player into another region.</summary>
    [Fact]
    public void A_list_that_is_missing_is_looked_for_at_the_applications_version_and_the_installed_region()
    {
        UseContentRoot(_server.Url);
        Locale.SaveLocaleInfo(new LocaleInfo { region = DistributionRegion.Japan, language = Language.ja });
        // The loaded list says 1.1.0 while the application is 1.2.0, so the two versions give two
        // addresses to try.
        Helper.data = new() { appVersion = "1.1.0" };
        string platform = EngineUtils.buildPlatformGroup.ToString();
        // This page is answered with status 200, so the content has to be checked as well: a page
        // that is no list must send the search on to the installed region.
        _server.Texts[$"/{platform}/Japan/1.2.0/ServerList.json"] = "<html>Not found</html>";
        _server.Texts[$"/{platform}/Universal/1.2.0/ServerList.json"] = List("Remote");
        Download();
        // Distinct takes out repeated tries of one address and keeps the order in which the
        // addresses were first asked.
        Assert.Equal(["Japan/1.1.0", "Japan/1.2.0", "Universal/1.2.0"],
            _server.Requests.Distinct().Select(request => request.Replace($"GET /{platform}/", "").Replace("/ServerList.json", "")));
        // The list came from the server, even though from the third address, so it is not marked
        // as a fallback.
        Assert.Equal(("Remote", false), (Helper.data!.serverList![0].name, Helper.data.fallback));
    }

    [Fact]
    public void A_list_that_cannot_be_had_is_replaced_by_the_data_files()
    {
        using var files = new DataCopy(("ServerList.json", List("Local")));
        Download(_server.Url + "/missing");
        Assert.Equal(2, _server.Requests.Count);
        Assert.Equal(("Local", true), (Helper.data!.serverList![0].name, Helper.data.fallback));
        Assert.Contains($"Download From URL '{_server.Url}/missing' failed.", string.Join('\n', _log));
    }

    /// <summary>It knows servers that have opened since the game was installed. A list for another version may lead astray.</summary>
    [Fact]
    public void The_last_list_stands_in_for_one_that_cannot_be_had()
    {
        using var files = new DataCopy(("ServerList.json", List("Local")));
        _server.Texts["/list"] = List("Opened later");
        // This successful download is what leaves a list to fall back on. The next one fails and
        // gets it back, ahead of the list in the data files.
        Download(_server.Url + "/list");
        Download(_server.Url + "/missing");
        Assert.Equal(("Opened later", true), (Helper.data!.serverList![0].name, Helper.data.fallback));
        // The kept list was for version 1.2.0. At 1.3 it no longer stands in, and the data files
        // take its place.
        PatchSystem.overridedAppVersionProvider = static () => "1.3";
        Download(_server.Url + "/missing");
        Assert.Equal("Local", Helper.data!.serverList![0].name);
    }

    [Fact]
    public void A_copy_that_the_start_fetched_serves_once()
    {
        string url = _server.Url + "/list";
        _server.Texts["/list"] = List("New");
        // The copy is filed under the full address, so the download must ask for exactly the same
        // one. It is finished when the call returns, with no step of the host.
        RuntimePrefs.Set($"SimpleDownloader.cache[{url}]", List("Cached"));
        using (Dataset.Value isRunning = DownloadServerList(url)!) Assert.False(isRunning.Get<bool>());
        Assert.Equal("Cached", Helper.data!.serverList![0].name);
        // The sign-in of a hotel's network answers for every page.
        RuntimePrefs.Set($"SimpleDownloader.cache[{url}]", "<html>");
        Download(url);
        Assert.Equal("New", Helper.data.serverList![0].name);
    }

    [Fact]
    public void A_list_without_the_publishers_signature_is_refused_once_a_key_is_set()
    {
        using ECDsa publisher = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        JsonNode settings = JsonNode.NewObject();
        settings["serverListPublicKey"] = Convert.ToBase64String(publisher.ExportSubjectPublicKeyInfo());
        Config.builtin["general_settings"] = settings;
        // The signature covers the list without its "sign" entry, written with sorted keys.
        // Signing the text as it stands would tie it to the order and the spacing of the file.
        byte[] content = Encoding.UTF8.GetBytes(JsonNode.Parse(List("Real"))!.ToString(false, sorted: true));
        string sign = Convert.ToBase64String(publisher.SignData(content, HashAlgorithmName.SHA256, DSASignatureFormat.Rfc3279DerSequence));

        Assert.Equal(1, Read(List("Real", $$""","sign":"{{sign}}" """)).Count);
        // The same signature over another server name does not fit. Together with the missing
        // signature and the one that is no Base64, this makes the three refusals counted in the
        // log.
        Assert.Equal(0, Read(List("Forged", $$""","sign":"{{sign}}" """)).Count);
        Assert.Equal(0, Read(List("Real")).Count);
        Assert.Equal(0, Read(List("Real", ""","sign":"?" """)).Count);
        Assert.Equal(3, _log.Count(line => line.StartsWith("The server list")));
        Assert.DoesNotContain(_log, line => line.Contains(sign));
    }

    [Theory]
    [InlineData("/api/getServerList", true)]
    [InlineData("/elsewhere", false)]
    public void A_query_hands_the_list_to_its_callback_only(string path, bool isFound)
    {
        _server.Texts[path] = List("Asked", ""","uid":"secret" """);
        IData? answer = null;
        bool isAnswered = false;
        // The values are all strings here, but the request carries 0 and true as JSON number and
        // boolean, while "1.2.0" stays a string.
        var fields = new Dictionary<string, string> { ["sdkType"] = "0", ["version"] = "1.2.0", ["flag"] = "True" };
        using Dataset.Value isRunning = QueryServerList(_server.Url + "/api", "", fields, list =>
        {
            (answer, isAnswered) = (list, true);
            // An exception from the callback must not leave the query running: it is logged, and
            // the flag still falls.
            throw new InvalidOperationException("by the caller");
        })!;
        Assert.True(isRunning.Get<bool>());
        // Waits for the callback and not for the flag, so the next line can check that the flag
        // has fallen by then.
        StepUntil(() => isAnswered);
        Assert.Equal((isFound, false), (answer?.Count == 1, isRunning.Get<bool>()));
        Assert.Equal(["""POST /api/getServerList application/json {"sdkType":0,"version":"1.2.0","flag":true}"""], _server.Requests);
        // The list went to the callback alone, so the shared data is still not ready.
        Assert.False(isReady);
        Assert.Contains(_log, line => line.Contains("by the caller"));
        Assert.DoesNotContain(_log, line => line.Contains("secret"));
    }
}
