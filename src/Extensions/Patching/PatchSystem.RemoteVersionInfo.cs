using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.PatchSystem;

public partial class PatchSystem
{
    /// <summary>Which resource version this application has to have, and where its files are.</summary>
    public sealed class RemoteVersionInfo
    {
        public string name = "", platform = "", region = "", languagesTag = "", appVersion = "";
        public int resVersion;
        public string assetsRootURL = "";
        /// <summary>Further places that hold the same files.</summary>
        public List<string>? downloadURLs;
        /// <summary>Meant for testers' devices only.</summary>
        public bool development;
        public bool fallback;

        public void Reset()
        {
            name = platform = region = languagesTag = appVersion = assetsRootURL = "";
            resVersion = 0;
            downloadURLs?.Clear();
            development = false;
        }

        /// <summary>Puts the actual values in the place of the names in all addresses.</summary>
        /// <returns>How many names were replaced; one that occurs twice in an address counts once.</returns>
        public int ApplyURLMacros(
            string? overridedPlatform = null, string? overridedRegion = null, string? overridedLanguagesTag = null, string? overridedAppVersion = null,
            string? cdnRoot = null, string? productCode = null)
        {
            // Without a value a name stays as it is.
            ReadOnlySpan<(string Macro, string? Value)> macros =
            [
                ("$(PLATFORM)", StringUtils.SelectNonEmpty(overridedPlatform, platform)),
                ("$(REGION)", StringUtils.SelectNonEmpty(overridedRegion, region)),
                ("$(LANGUAGES)", StringUtils.SelectNonEmpty(overridedLanguagesTag, languagesTag)),
                ("$(APP_VERSION)", StringUtils.SelectNonEmpty(overridedAppVersion, appVersion)),
                ("$(CDN_ROOT)", string.IsNullOrEmpty(cdnRoot) ? null : cdnRoot),
                ("$(PRODUCT_CODE)", string.IsNullOrEmpty(productCode) ? null : productCode),
            ];
            int count = 0;
            for (int i = 0; i < downloadURLs?.Count; i++) downloadURLs[i] = _ApplyURLMacros(downloadURLs[i], macros, ref count);
            if (assetsRootURL.Length > 0) assetsRootURL = _ApplyURLMacros(assetsRootURL, macros, ref count);
            return count;
        }

        public bool TryGetAssetsRootURL(out string url)
        {
            url = assetsRootURL.Length > 0 ? assetsRootURL : downloadURLs?.Find(static other => other.Length > 0) ?? "";
            return url.Length > 0;
        }

        public string GetAssetsRootURL(string? defaultVal) => TryGetAssetsRootURL(out string url) ? url : defaultVal ?? "";

        static string _ApplyURLMacros(string url, ReadOnlySpan<(string Macro, string? Value)> macros, ref int count)
        {
            foreach ((string macro, string? value) in macros)
            {
                if (value == null || !url.Contains(macro, StringComparison.Ordinal)) continue;
                url = url.Replace(macro, value);
                count++;
            }
            return url.Trim('/');
        }
    }

    /// <summary>Reads one version, or of several the one of this application, else the last. A record that is there is used again.</summary>
    public static bool ParseRemoteVersionInfo(JsonNode? node, ref RemoteVersionInfo? info, string? appVersion)
    {
        if (FindVersion(node, appVersion) is not { } version) return false;
        if (info == null) info = new RemoteVersionInfo { fallback = true };
        else info.Reset();
        (info.name, info.appVersion, info.assetsRootURL) = (version.Get("name", ""), version.Get("appVersion", ""), version.Get("assetsRootURL", ""));
        info.resVersion = version.Get("resVersion", 0);
        if (version["resVersion"] is { IsNumber: false } wrong)
            ULogFile.Shared.instance.GLogError(GroupName, "There is no update: the server's \"resVersion\" is {0}, which is no number", wrong);
        JsonNode? urls = version["downloadURLs"];
        if (urls is { IsString: true, Text.Length: > 0 }) (info.downloadURLs ??= []).Add(urls.Text);
        if (urls is not { IsArray: true }) return true;
        foreach (JsonNode url in urls.Children)
        {
            if (url is { IsString: true, Text.Length: > 0 }) (info.downloadURLs ??= []).Add(url.Text);
        }
        return true;
    }

    /// <summary>Takes a digest off the end of a name, also when nothing is left then.</summary>
    public static bool RemoveMD5HashSuffix(ref string baseName)
    {
        if (!AssetsVersionManifest.HasDigest(baseName)) return false;
        baseName = baseName[..^AssetsVersionManifest.DigestSuffixLength];
        return true;
    }

    static JsonNode? FindVersion(JsonNode? node, string? appVersion)
    {
        if (node is { IsObject: true }) return node;
        if (node is not { IsArray: true, Count: > 0 }) return null;
        if (string.IsNullOrEmpty(appVersion)) return node[0];
        foreach (JsonNode version in node.Children)
        {
            if (version.Get("appVersion", "").Equals(appVersion, StringComparison.OrdinalIgnoreCase)) return version;
        }
        return node[node.Count - 1];
    }
}
