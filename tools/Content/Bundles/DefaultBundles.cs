using System.Linq;
using System.Text.Json;

namespace Content;

/// <summary>What the launcher reads of the bundles that it loads at every start: a manifest and a list of digests.</summary>
static class DefaultBundles
{
    internal static void AddTo(Package package, BundleSet bundles)
    {
        ContentBundle[] all = [.. bundles.All.Where(static bundle => bundle.IsDefault)];
        package.Add("AssetBundles/DefaultAssetBundleManifest.json", BundleManifest.Write(all, withDebugInfo: false));
        package.Add("AssetBundles/BundleInfo.json", JsonSerializer.SerializeToUtf8Bytes(new
        {
            files = all.Select(static bundle => bundle.Id),
            md5 = all.Select(static bundle => bundle.Digest),
            hash = all.Select(static bundle => bundle.Digest),
            size = all.Select(static bundle => bundle.File.Length),
            totalCount = all.Length,
            totalSize = all.Sum(static bundle => (long)bundle.File.Length),
        }));
    }
}
