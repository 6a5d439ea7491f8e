using System.Collections.Generic;
using System.Linq;
using System.Text.Json;
using Engine;

namespace Content;

/// <summary>The list of bundles as the game reads it: which holds which asset, and what each needs.</summary>
static class BundleManifest
{
    /// <param name="withDebugInfo">Adds the names of the bundles, which help to find faults.</param>
    internal static byte[] Write(IReadOnlyCollection<ContentBundle> bundles, bool withDebugInfo) => JsonSerializer.SerializeToUtf8Bytes(new
    {
        header = new { target = "Android" },
        assets = bundles.SelectMany(static bundle => bundle.Assets.Select(asset => (asset.Entry.Path, bundle.Id)))
            .ToDictionary(static asset => asset.Path, static asset => asset.Id),
        bundles = bundles.ToDictionary(static bundle => bundle.Id, bundle => Describe(bundle, withDebugInfo)),
    });

    static Dictionary<string, object> Describe(ContentBundle bundle, bool withDebugInfo)
    {
        var members = new Dictionary<string, object>
        {
            ["flags"] = (int)bundle.Flags, ["etype"] = (int)bundle.Type, ["tmask"] = bundle.TypeMask, ["fileHash"] = bundle.Digest,
            ["deps"] = bundle.Dependencies.Select(static needed => needed.Id),
        };
        if (!withDebugInfo) return members;
        (members["path"], members["type"], members["md5"], members["crc"]) = (bundle.Path, bundle.Type.ToString(), bundle.Digest, Crc32.Compute(bundle.File));
        return members;
    }
}
