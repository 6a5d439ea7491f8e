/*
 * Checks a manifest's entries before their paths are used, and takes single entries out of it.
 * FindFault returns at the first fault it meets, and its later checks rely on the earlier ones;
 * RemoveAssets keeps the totals in step with the list.
 */
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Modules.PatchSystem;

public sealed partial class AssetsVersionManifest
{
    /// <summary>
    /// What is wrong with a list; null for a sound one. Its entries become paths on this device, so none may lead out of the
    /// data folder.
    /// </summary>
    internal string? FindFault()
    {
        if (assets == null || pathList == null || extList == null) return "a list is missing in it";
        if (pathList.Contains(null!) || extList.Contains(null!)) return "a folder or an extension is missing in it";
        foreach (Asset? asset in assets)
        {
            if (asset?.name == null || asset.md5 == null) return "an entry is empty";
            // The cast turns a negative index into a huge number, -1 into 4294967295, so one
            // comparison covers both ends. Without folders a path is the name alone, and the
            // indices are not used.
            bool isPlaced = pathList.Count == 0 || (uint)asset.path < (uint)pathList.Count && (extList.Count == 0 || (uint)asset.ext < (uint)extList.Count);
            if (!isPlaced) return $"the place of '{asset.name}' is not on its lists";
            if (asset.size < 0) return $"'{asset.name}' has the size {asset.size}";
            if (asset.md5.Length > 0 && !HasDigest("_" + asset.md5)) return $"'{asset.md5}' is no digest";
            // Must come after the check of the place, as fullPath looks up both lists by these
            // indices.
            if (asset.name.Length == 0 || !FileUtils.StaysBelow(asset.fullPath)) return $"'{asset.fullPath}' does not lie in the data folder";
        }
        return null;
    }

    internal void RemoveAssets(List<string> paths)
    {
        foreach (string path in paths)
        {
            int index = assets.FindIndex(asset => asset.fullPath == path);
            // A path that is not listed leaves the totals alone.
            if (index < 0) continue;
            totalFileCount--;
            totalSize -= assets[index].size;
            assets.RemoveAt(index);
        }
    }
}
