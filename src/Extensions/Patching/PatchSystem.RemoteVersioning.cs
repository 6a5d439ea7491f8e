using System;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.PatchSystem;

// The file of resource versions: platform, region, group (if there are any), languages, and there the versions. Testers' devices have a branch of their own.
public partial class PatchSystem
{
    const string TesterList = "test_devices";

    /// <summary>Finds the version that this device has to have; none when the file names none.</summary>
    /// <param name="testerId">By default the device's own id.</param>
    public static bool ParseCurrentRemoteVersionInfoFromJSON(
        JsonNode? root, out RemoteVersionInfo? info, string platform, string region, string languagesTag, string appVersion,
        bool checkTesterDevice = true, string? testerId = null, string? group = null)
    {
        info = null;
        bool isTester = checkTesterDevice && IsTester(root, platform, region, group, testerId);
        if (isTester)
        {
            if (Read(FindJSONObject(root, platform, AssetsVersionManifest.DevelopmentDirectoryName, region, group, languagesTag), true, out info)) return true;
            ULogFile.Shared.instance.GLog(GroupName, "There is no version info for this test device, fallback to prod flow.");
        }
        if (Read(FindJSONObject(root, platform, region, group, languagesTag), false, out info)) return true;
        ULogFile.Shared.instance.GLogWarning(
            GroupName, "Parse remote version info failed. platform = {0}, region = {1}, languagesTag = {2}, appVersion = {3}, tester = {4}",
            platform, region, languagesTag, appVersion, isTester);
        return false;

        bool Read(JsonNode? entry, bool isDevelopment, out RemoteVersionInfo? info)
        {
            info = null;
            if (!ParseRemoteVersionInfo(entry, ref info, appVersion)) return false;
            (info!.platform, info.region, info.languagesTag, info.development) = (platform, region, languagesTag, isDevelopment);
            info.ApplyURLMacros();
            return true;
        }
    }

    /// <summary>Follows the names through objects in objects; empty names are left out.</summary>
    public static JsonNode? FindJSONObject(JsonNode? root, params ReadOnlySpan<string?> path)
    {
        JsonNode? node = root;
        foreach (string? name in path)
        {
            if (!string.IsNullOrEmpty(name)) node = node is { IsObject: true } ? node[name] : null;
        }
        return node;
    }

    static bool IsTester(JsonNode? root, string platform, string region, string? group, string? testerId)
    {
        string id = string.IsNullOrEmpty(testerId) ? SystemInfo.deviceUniqueIdentifier : testerId;
        if (id is "" or "n/a")
        {
            ULogFile.Shared.instance.GLog(GroupName, "The device's unique identifier is not available.");
            return false;
        }
        JsonNode? testers = FindJSONObject(root, platform, region, group, TesterList) ?? FindJSONObject(root, platform, TesterList) ?? FindJSONObject(root, TesterList);
        if (testers is not { IsArray: true } || !HasId(testers, id, true)) return false;
        // Logs travel further than the id should.
        ULogFile.Shared.instance.GLog(GroupName, "Current device is a tester. id = '{0}'", "***");
        return true;
    }

    /// <summary>An id behind "--" is out of use.</summary>
    static bool HasId(JsonNode testers, string id, bool withGroups)
    {
        foreach (JsonNode tester in testers.Children)
        {
            bool isInUse = tester is { IsString: true } && !tester.Text!.StartsWith("--", StringComparison.Ordinal);
            if (isInUse && tester.Text!.Equals(id, StringComparison.OrdinalIgnoreCase)) return true;
            if (withGroups && tester.IsArray && HasId(tester, id, false)) return true;
        }
        return false;
    }
}
