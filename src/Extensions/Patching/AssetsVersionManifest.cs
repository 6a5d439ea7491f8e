using System;
using System.Buffers;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.Downloader;

namespace Morvek.Modules.PatchSystem;

/// <summary>The data files of one resource version, with size and digest of each. Stored as "AssetsVersion.json".</summary>
public sealed partial class AssetsVersionManifest : DataAsset
{
    public const string RemoteVersioningFileName = "RemoteVersioning.json";
    public const string FileNameWithoutExtension = "AssetsVersion";
    public const string Extension = ".json";
    public const string FileName = FileNameWithoutExtension + Extension;
    public const string DevelopmentDirectoryName = "dev";

    internal const int DigestSuffixLength = 33;

    static readonly SearchValues<char> s_hexDigits = SearchValues.Create("0123456789abcdefABCDEF");

    // Files that belong to no resource version: those of the device and of the editor, sources, and what is made from them.
    static readonly HashSet<string> s_ignoreFiles = new(StringComparer.Ordinal)
    {
        "__builtin__.cfg", "EditorPrefs.cfg", "LocalVersion.xml", "meta-logo.png", "meta.mp4",
    };

    static readonly string[] s_ignoreFilePathPatterns =
    [
        "EditorPrefs*.cfg", "LocalVersion*.xml", "meta-logo*.png", "meta*.mp4", "*.meta", "*.vscode/*", "LuaRoot/*.lua", "Database/*.lua",
        "Audio/GeneratedSoundBanks/*", "Database/LocalizeCache/*", "ScriptData/*", "engine/*",
    ];

    public int version;
    public int totalFileCount;
    public long totalSize;
    public string buildTime = "";
    public string platform = "";
    /// <summary>Whether the files have their digests in their names.</summary>
    public bool appendHash;
    /// <summary>Each folder and each extension once; assets refer to them by index.</summary>
    public List<string> pathList = [], extList = [];
    public List<Asset> assets = [];

    /// <summary>Reads a stored manifest, and throws when the text is none.</summary>
    public static AssetsVersionManifest Read(string json) => RecordJson.Read<AssetsVersionManifest>(json);

    public void OnAfterDeserialize()
    {
        foreach (Asset? asset in assets ?? [])
        {
            if (asset != null) asset._owner = this;
        }
    }

    public void ClearAssets()
    {
        assets.Clear();
        assets.TrimExcess();
    }

    /// <summary>Removes the digest from the end of a file name, unless nothing else would be left.</summary>
    public static string DetachSuffixHash32(string? fileNameWithoutExtension, out string hash32)
    {
        string name = fileNameWithoutExtension ?? "";
        bool hasDigest = name.Length > DigestSuffixLength && HasDigest(name);
        hash32 = hasDigest ? name[^(DigestSuffixLength - 1)..] : "";
        return hasDigest ? name[..^DigestSuffixLength] : name;
    }

    /// <summary>Whether the name ends with "_" and a digest.</summary>
    internal static bool HasDigest(string name) =>
        name.Length >= DigestSuffixLength && name[^DigestSuffixLength] == '_'
            && !name.AsSpan(name.Length - DigestSuffixLength + 1).ContainsAnyExcept(s_hexDigits);

    public enum DiffStatus { Equal = 0, NotEqual = 1, New = 2, Delete = 3 }

    /// <summary>Whether the other version differs from this one.</summary>
    /// <param name="result">Gets every file of both; null only asks whether there is any difference.</param>
    /// <param name="hashFile">Computes missing digests of this version's files, and only where the sizes agree.</param>
    public bool Diff(AssetsVersionManifest other, List<(DiffStatus Status, Asset Asset)>? result, out int diff, Func<string, string>? hashFile = null)
    {
        diff = 0;
        Dictionary<string, Asset> mine = IndexAssets("src"), others = other.IndexAssets("dst");
        foreach (Asset asset in assets)
        {
            if (!others.TryGetValue(asset.fullPath, out Asset? wanted))
            {
                diff++;
                result?.Add((DiffStatus.Delete, asset));
            }
            else if (IsSame(asset, wanted, hashFile))
            {
                result?.Add((DiffStatus.Equal, asset));
            }
            else
            {
                diff++;
                result?.Add((DiffStatus.NotEqual, wanted));
            }
            if (diff > 0 && result == null) return true;
        }
        foreach (Asset asset in other.assets)
        {
            if (mine.ContainsKey(asset.fullPath)) continue;
            diff++;
            if (result == null) return true;
            result.Add((DiffStatus.New, asset));
        }
        return diff > 0;
    }

    /// <summary>The asset's digest, which is computed when it is first asked for.</summary>
    public static string TryGetHash(Asset asset, Func<string, string>? hashFile)
    {
        if (hashFile != null && asset.md5.Length == 0) asset.md5 = hashFile(asset.fullPath);
        return asset.md5;
    }

    /// <param name="diffMask">One bit for each status to show.</param>
    public static void DumpDiffResult(List<(DiffStatus Status, Asset Asset)>? result, string? title, int diffMask)
    {
        if (result == null) return;
        using (UDebug.ChangeColor(ColorIndex.Green))
        {
            if (!string.IsNullOrEmpty(title)) UDebug.Print("[AssetsVersionManifest] dump diff '{0}'.", title);
            if (result.Count == 0) UDebug.Print("[AssetsVersionManifest] there is no differences between two manifests.");
        }
        foreach ((DiffStatus status, Asset asset) in result)
        {
            if ((diffMask & 1 << (int)status) == 0) continue;
            using var color = UDebug.ChangeColor(ColorOf(status));
            UDebug.Print("[{0}]: '{1}'", status, asset.fullPath);
        }
    }

    static bool IsSame(Asset asset, Asset wanted, Func<string, string>? hashFile)
    {
        UDebug.Ensure(wanted.md5.Length > 0, $"'{wanted.fullPath}' has no digest");
        return asset.size == wanted.size && TryGetHash(asset, hashFile) == wanted.md5;
    }

    static ColorIndex ColorOf(DiffStatus status) => status switch
    {
        DiffStatus.Equal => ColorIndex.Grey,
        DiffStatus.NotEqual => ColorIndex.Yellow,
        DiffStatus.New => ColorIndex.Red,
        DiffStatus.Delete => ColorIndex.Magenta,
        _ => ColorIndex.White,
    };

    Dictionary<string, Asset> IndexAssets(string side)
    {
        var byPath = new Dictionary<string, Asset>(assets.Count, StringComparer.Ordinal);
        foreach (Asset asset in assets)
        {
            if (!byPath.TryAdd(asset.fullPath, asset))
                ULogFile.Shared.instance.Log("[AssetsVersionManifest] add {0} file to LUT failed: '{1}'", side, asset.fullPath);
        }
        return byPath;
    }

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
            bool isPlaced = pathList.Count == 0 || (uint)asset.path < (uint)pathList.Count && (extList.Count == 0 || (uint)asset.ext < (uint)extList.Count);
            if (!isPlaced) return $"the place of '{asset.name}' is not on its lists";
            if (asset.size < 0) return $"'{asset.name}' has the size {asset.size}";
            if (asset.md5.Length > 0 && !HasDigest("_" + asset.md5)) return $"'{asset.md5}' is no digest";
            // A download of unknown size could fill the disk.
            if (asset is { size: 0, md5.Length: > 0 } && asset.md5 != DownloadContent.HashOfNothing) return $"'{asset.name}' has no size";
            // Without a name there can still be an extension: ".gitkeep".
            if (Path.GetFileName(asset.fullPath) is "" or "." || !FileUtils.StaysBelow(asset.fullPath)) return $"'{asset.fullPath}' does not lie in the data folder";
        }
        return null;
    }

    internal void RemoveAssets(List<string> paths)
    {
        foreach (string path in paths)
        {
            int index = assets.FindIndex(asset => asset.fullPath == path);
            if (index < 0) continue;
            totalFileCount--;
            totalSize -= assets[index].size;
            assets.RemoveAt(index);
        }
    }

    /// <summary>Notes a file that was downloaded; false when the manifest describes it already.</summary>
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
            // The checksum of the new file is not known.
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

    /// <summary>Describes the files below a folder; null when there are none.</summary>
    /// <param name="localStorageAssetPath">By default the copy of the game's data on this device.</param>
    /// <param name="editorOutPath">Always empty on a device, where nothing is saved either.</param>
    /// <param name="appendFileHash">Gives the files names with their digests, when these are computed.</param>
    public static AssetsVersionManifest? Scan(
        string? localStorageAssetPath, out string editorOutPath, bool editorSave = false, bool computeFileHash = true, int? version = null,
        bool appendFileHash = false)
    {
        editorOutPath = "";
        string root = string.IsNullOrEmpty(localStorageAssetPath) ? ProjectPath.persistentDataPath_StreamingAssets : localStorageAssetPath;
        if (!Directory.Exists(root))
        {
            ULogFile.Shared.instance.LogError("[AssetsVersionManifest] localStorageAssetPath does not exist: '{0}'", root);
            return null;
        }
        List<string> paths = [];
        if (CollectLocalAssets(root, paths, false, true).Count == 0)
        {
            ULogFile.Shared.instance.LogWarning("[AssetsVersionManifest] Empty directory: '{0}'", root);
            return null;
        }
        bool isRenaming = computeFileHash && appendFileHash;
        if (isRenaming) paths.RemoveAll(path => RemoveOldCopy(root, path));
        AssetsVersionManifest manifest = Create<AssetsVersionManifest>();
        manifest.version = version ?? 0;
        manifest.buildTime = DateTime.Now.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);
        manifest.Describe(root, paths, computeFileHash, isRenaming);
        return manifest;
    }

    /// <summary>Whether a file of the data folder belongs to a resource version, the list of its files aside.</summary>
    public static bool IsVersioned(string relativePath) =>
        !s_ignoreFiles.Contains(relativePath) && !Array.Exists(s_ignoreFilePathPatterns, pattern => StringUtils.MatchWildcard(relativePath, pattern, true));

    /// <summary>The full paths of the files that belong to a resource version.</summary>
    /// <param name="relativePathList">Gets the same files as seen from the folder.</param>
    public static List<string> CollectLocalAssets(string localStorageAssetPath, List<string>? relativePathList, bool withVersionFile, bool withAssetBundles)
    {
        relativePathList?.Clear();
        return FileUtils.GetFileList(localStorageAssetPath, path =>
        {
            string relative = StringUtils.MakeRelativePath(localStorageAssetPath, path);
            if (!IsVersioned(relative) || (!withVersionFile && relative == FileName)) return false;
            if (!withAssetBundles && StringUtils.MatchWildcard(relative, "AssetBundles/*.ab", true)) return false;
            relativePathList?.Add(relative);
            return true;
        }, true);
    }

    public static int GetFileSize(string filePath) => NativeAPI.GetFileSize(filePath);

    public static string GetFileMD5Hash(string filePath) => NativeAPI.HashFileMD5(filePath);

    /// <summary>An empty text and 0 for a file that cannot be read.</summary>
    public static string GetFileCrc32Hash(string filePath, out uint number)
    {
        string digits = NativeAPI.HashFileCrc32(filePath);
        uint.TryParse(digits, NumberStyles.HexNumber, CultureInfo.InvariantCulture, out number);
        return digits;
    }

    /// <summary>A copy with a digest in its name is out of date once the plain file is there again.</summary>
    static bool RemoveOldCopy(string root, string path)
    {
        SplitPath(path, out string folder, out string name, out string extension);
        string plainName = DetachSuffixHash32(name, out string digest);
        if (digest.Length == 0 || !File.Exists(MakePath(root, folder, plainName, extension))) return false;
        string old = StringUtils.CombinePath(root, path);
        ULogFile.Shared.instance.LogWarning("[AssetsVersionManifest] Delete old version asset: '{0}'", old);
        File.Delete(old);
        return true;
    }

    /// <summary>A file that fails ends the scan: the manifest then has no entries.</summary>
    void Describe(string root, List<string> paths, bool withDigests, bool isRenaming)
    {
        var found = new List<Asset>(paths.Count);
        var places = new List<(string Folder, string Extension)>(paths.Count);
        try
        {
            foreach (string path in paths)
            {
                SplitPath(path, out string folder, out string name, out string extension);
                Asset asset = Measure(StringUtils.CombinePath(root, path), withDigests);
                asset.name = isRenaming ? DetachSuffixHash32(name, out _) : name;
                if (isRenaming && asset.md5.Length > 0)
                    Rename(StringUtils.CombinePath(root, path), MakePath(root, folder, $"{asset.name}_{asset.md5}", extension));
                asset._owner = this;
                found.Add(asset);
                places.Add((folder, extension));
                totalSize += asset.size;
                totalFileCount++;
            }
            List<string> folders = OrderByUse(places.Select(static place => place.Folder)),
                extensions = OrderByUse(places.Select(static place => place.Extension));
            Dictionary<string, int> folderIndices = IndexTexts(folders), extensionIndices = IndexTexts(extensions);
            for (int i = 0; i < found.Count; i++) found[i].SetPlace(folderIndices[places[i].Folder], extensionIndices[places[i].Extension]);
            (pathList, extList, assets) = (folders, extensions, found);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
    }

    static Asset Measure(string file, bool withDigests)
    {
        var asset = new Asset { size = GetFileSize(file) };
        if (!withDigests) return asset;
        GetFileCrc32Hash(file, out asset.crc32);
        asset.md5 = GetFileMD5Hash(file);
        return asset;
    }

    static void Rename(string from, string to)
    {
        if (from != to) File.Move(from, to, overwrite: true);
    }

    static void SplitPath(string path, out string folder, out string name, out string extension)
    {
        StringUtils.SplitFullFilename(path, out name, out extension, out folder);
        folder = folder.TrimEnd('/');
    }

    static string MakePath(string root, string folder, string name, string extension) =>
        StringUtils.CombinePath(root, folder, extension.Length == 0 ? name : $"{name}.{extension}");

    /// <summary>Each text once, the most frequent first. Equally frequent ones keep their order.</summary>
    static List<string> OrderByUse(IEnumerable<string> texts) =>
        [.. texts.GroupBy(static text => text).OrderByDescending(static uses => uses.Count()).Select(static uses => uses.Key)];

    static Dictionary<string, int> IndexTexts(List<string> texts)
    {
        var indices = new Dictionary<string, int>(texts.Count, StringComparer.Ordinal);
        for (int i = 0; i < texts.Count; i++) indices.TryAdd(texts[i], i);
        return indices;
    }
}
