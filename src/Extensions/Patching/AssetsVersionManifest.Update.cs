using System.Collections.Generic;
using System.Linq;

namespace Morvek.Modules.PatchSystem;

public sealed partial class AssetsVersionManifest
{
    /// <summary>Enters a file that has just come; false when nothing changes.</summary>
    /// <remarks>The tables belong to the caller, who passes the same ones for all files of one manifest; they begin as null.</remarks>
    public bool UpdateAssetInfo(
        string path, string hash, int size, ref Dictionary<string, int>? pathLut, ref Dictionary<string, int>? extLut, ref Dictionary<string, Asset>? assetLut)
    {
        if (assetLut == null)
        {
            assetLut = IndexAssets("src");
            if (totalFileCount == 0) totalFileCount = assets.Count;
            if (totalSize == 0) totalSize = assets.Sum(static asset => (long)asset.size);
        }
        if (assetLut.TryGetValue(path, out Asset? known))
        {
            if (known.md5.Length > 0 && known.md5 == hash && known.size == size) return false;
            totalSize += size - known.size;
            // Nobody has computed the checksum of the new file.
            (known.md5, known.size, known.crc32) = (hash, size, 0);
            return true;
        }
        SplitPath(path, out string folder, out string name, out string extension);
        var asset = new Asset { name = name, md5 = hash, size = size, _owner = this, _fullPath = path };
        asset.SetPlace(IndexOf(folder, pathList, pathLut ??= IndexTexts(pathList)), IndexOf(extension, extList, extLut ??= IndexTexts(extList)));
        totalFileCount++;
        totalSize += size;
        assetLut.Add(path, asset);
        assets.Add(asset);
        return true;
    }

    static int IndexOf(string text, List<string> texts, Dictionary<string, int> indices)
    {
        if (indices.TryGetValue(text, out int index)) return index;
        texts.Add(text);
        return indices[text] = texts.Count - 1;
    }
}
