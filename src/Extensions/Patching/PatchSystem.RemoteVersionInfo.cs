using System;
using System.Collections.Generic;
using System.Linq;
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
            for (int i = 0; i < downloadURLs?.Count; i++) downloadURLs[i] = Apply(downloadURLs[i], macros, ref count);
            if (assetsRootURL.Length > 0) assetsRootURL = Apply(assetsRootURL, macros, ref count);
            return count;
        }

        public bool TryGetAssetsRootURL(out string url)
        {
            url = assetsRootURL.Length > 0 ? assetsRootURL : downloadURLs?.Find(static other => other.Length > 0) ?? "";
            return url.Length > 0;
        }

        public string GetAssetsRootURL(string? defaultVal) => TryGetAssetsRootURL(out string url) ? url : defaultVal ?? "";

        /// <summary>All places that hold the files, in the order in which they are asked.</summary>
        internal IEnumerable<string> GetRoots() => (downloadURLs ?? []).Prepend(assetsRootURL).Where(static url => url.Length > 0).Distinct();

        /// <summary>The next of the places; behind the last the first one has its turn again.</summary>
        internal string GetRootAfter(string url)
        {
            string[] roots = [.. GetRoots()];
            return roots[(Array.IndexOf(roots, url) + 1) % roots.Length];
        }

        static string Apply(string url, ReadOnlySpan<(string Macro, string? Value)> macros, ref int count)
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
}
