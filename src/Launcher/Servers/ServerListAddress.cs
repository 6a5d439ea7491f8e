/*
 * Works out the addresses at which server lists are looked for, and loads and saves the overrides
 * that change them. The public methods lead to the private GetCdnUrl, which settles version,
 * platform, region, product, group and root, and MakeURL joins these in their order.
 * FindServerListURLs offers the possible addresses one after another. The overrides lie in the
 * global settings of ApplicationWorkingEnv, from where they are read anew for each address that
 * allows them.
 */
using System;
using System.Collections.Generic;
using Assets.Plugins.Launcher;
using Morvek.Base;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;
using static Launcher.ServerListDataHelperAPI;
using ServerList = Launcher.ServerListDataHelper.Data;

namespace Launcher;

/// <summary>Where server lists lie: on the content server at root/product/platform/region/group/version; what is not set is left out.</summary>
public static class ServerListAddress
{
    public static string GetServerListURL() => StringUtils.CombinePath(ServerListDataHelper.sharedInstance is { } holder ? holder.cdnUrl : "", FileName);

    /// <summary>
    /// Where the list can lie, in the order in which to ask. The present list can name a version for which there is none, and the player's region can be that
    /// of an update: the application's version and the region with which it was installed are always right.
    /// </summary>
    internal static IEnumerable<string> FindServerListURLs()
    {
        // The addresses are made one at a time as the caller asks for them, so the locales are not
        // read if one of the first two serves.
        yield return GetServerListURL();
        yield return GetDefaultUrl();
        Locale.ReadInstalledLocaleInfo(out LocaleInfo installed);
        Locale.ReadLocaleInfo(out LocaleInfo own);
        // With equal regions the third address would only repeat the default one.
        if (installed.region == own.region) yield break;
        Platform platform = 0;
        yield return StringUtils.CombinePath(
            GetCdnUrl(installed.region, null, ref platform, false, ResourceLocations.CdnOf(installed.region), null, true), FileName);
    }

    public static string GetCdnUrl(ServerList? data, bool forceRefresh = false)
    {
        // 0 is no single platform, so the build's platform or its override is used.
        Platform platform = 0;
        return GetCdnUrl(data, ref platform, forceRefresh);
    }

    /// <param name="platform">A single one takes the place of the build's; otherwise it receives the one that was used.</param>
    /// <param name="cdnRoot">Null takes the one of the working environment.</param>
    /// <param name="appVersion">Null takes the list's, or the application's when the list only stands in for another.</param>
    public static string GetCdnUrl(
        ServerList? data, ref Platform platform, bool forceRefresh = false, string? cdnRoot = null, string? appVersion = null, bool enableOverride = true)
    {
        Locale.ReadLocaleInfo(out LocaleInfo locale);
        return GetCdnUrl(locale.region, data, ref platform, forceRefresh, cdnRoot, appVersion, enableOverride);
    }

    /// <summary>
    /// Each part has an order of precedence. The version comes from the argument, then the list,
    /// then the application; the platform from the argument, then the override, then the build; the
    /// region from the override, then ownRegion.
    /// </summary>
    static string GetCdnUrl(
        DistributionRegion ownRegion, ServerList? data, ref Platform platform, bool forceRefresh, string? cdnRoot, string? appVersion, bool enableOverride)
    {
        appVersion ??= data is { fallback: false, appVersion.Length: > 0 } ? data.appVersion : PatchSystem.GetAppVersion();
        string platformName = EnumInt32<BuildPlatformGroup>.ToString(EngineUtils.buildPlatformGroup),
            region = EnumInt32<DistributionRegion>.ToString(ownRegion);
        string productCode = "", group = "";
        // This must come before the platform is settled: a single platform from the caller then
        // wins over an override, and otherwise the overridden name is the one handed back.
        if (enableOverride) ReadOverrides(ref productCode, ref platformName, ref region, ref group);
        // Only a value with exactly one bit set names one platform: 4 does, while 0 and 6 (4 + 2)
        // go to the other branch.
        if (int.IsPow2((int)platform))
        {
            platformName = platform.ToString();
        }
        else
        {
            // The build's group name is looked up among the Platform names, so both enums must
            // spell it alike, case included.
            bool isKnown = EnumInt32<Platform>.TryParse(platformName, out platform, StringComparison.Ordinal);
            UDebug.Ensure(isKnown, $"There are no server lists for platform '{platformName}'.");
        }
        // The environment is asked only when the caller gives no root, so forceRefresh has no
        // effect beside a cdnRoot. Without environment data the address has no root.
        return MakeURL(cdnRoot ?? ApplicationWorkingEnvAPI.TryGetData(forceRefresh)?.GetCDN() ?? "", platformName, region, appVersion!, productCode, group);
    }

    public static string MakeURL(string? cdnRoot, string? platform, string? region, string? appVersion, string? productCode = null, string? group = null) =>
        StringUtils.CombinePath(cdnRoot, StringUtils.CombinePath(productCode, platform), StringUtils.CombinePath(region, group), appVersion);

    /// <summary>
    /// As no list is passed, a null appVersion means the application's version.
    /// </summary>
    public static string MakeDefaultUrl(string? cdnRoot, string? appVersion = null, bool enableOverride = true)
    {
        Platform platform = 0;
        return StringUtils.CombinePath(GetCdnUrl(null, ref platform, false, cdnRoot, appVersion, enableOverride), FileName);
    }

    /// <summary>
    /// LastServerList puts this address before the list it keeps and compares it when reading. If
    /// the address comes out differently, the kept list no longer matches and is not used.
    /// </summary>
    public static string GetDefaultUrl() => MakeDefaultUrl(null);

    public static bool LoadOverridedInfoFromGlobal(out string productCode, out string platform, out string region, out string group, string? prefix = null) =>
        ApplicationWorkingEnv.LoadOverridedInfoFromGlobal(
            prefix ?? ApplicationWorkingEnv.KeyPrefix_PackageGroup, out productCode, out platform, out region, out group);

    public static bool LoadOverridedInfoFromGlobal(ref ServerList data)
    {
        try
        {
            bool isAny = LoadOverridedInfoFromGlobal(out string productCode, out string platform, out string region, out string group);
            // Case is ignored here, and the result of the parse is not part of the return value,
            // which only tells what the load reported.
            EnumInt32<BuildPlatformGroup>.TryParse(platform, out data.overridedPlatform, StringComparison.OrdinalIgnoreCase);
            (data.overridedProductCode, data.overridedRegion, data.overridedGroup) = (productCode, region, group.Trim());
            return isAny;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    public static bool SaveOverridedInfoToGlobal(ServerList data)
    {
        try
        {
            // The trimmed texts also go back into the record, with null turned into an empty text,
            // so that it matches what is saved.
            data.overridedProductCode = data.overridedProductCode?.Trim() ?? "";
            data.overridedRegion = data.overridedRegion?.Trim() ?? "";
            data.overridedGroup = data.overridedGroup?.Trim() ?? "";
            // Unknown is saved as an empty text, which ReadOverrides takes as no override.
            string platform = data.overridedPlatform == BuildPlatformGroup.Unknown ? "" : EnumInt32<BuildPlatformGroup>.ToString(data.overridedPlatform);
            return ApplicationWorkingEnv.SaveOverridedInfoToGlobal(
                ApplicationWorkingEnv.KeyPrefix_PackageGroup, data.overridedProductCode, platform, data.overridedRegion, data.overridedGroup);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    /// <summary>
    /// Platform and region arrive with the values of the build and the player, so an empty override
    /// must not replace them. Product code and group arrive empty and can be overwritten directly.
    /// </summary>
    static void ReadOverrides(ref string productCode, ref string platform, ref string region, ref string group)
    {
        try
        {
            if (!LoadOverridedInfoFromGlobal(out productCode, out string otherPlatform, out string otherRegion, out group)) return;
            if (otherPlatform.Length > 0) platform = otherPlatform;
            if (otherRegion.Length > 0) region = otherRegion;
        }
        catch (Exception e)
        {
            // A failure to read the overrides is only logged, so an address can still be made.
            ULogFile.Shared.instance.LogException(e);
        }
    }
}
