using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Linq;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Modules.PatchSystem;

public sealed partial class AssetsVersionManifest
{
    // What no server sends: files of the device and of the editor, and what others are made from or into.
    static readonly HashSet<string> ignoreFiles = new(StringComparer.Ordinal) { "__builtin__.cfg", "EditorPrefs.cfg", "LocalVersion.xml", "meta-logo.png", "meta.mp4" };

    static readonly string[] ignoreFilePathPatterns =
    [
        "EditorPrefs*.cfg", "LocalVersion*.xml", "meta-logo*.png", "meta*.mp4", "*.meta", "*.vscode/*", "LuaRoot/*.lua", "Database/*.lua",
        "Audio/GeneratedSoundBanks/*", "Database/LocalizeCache/*", "ScriptData/*", "engine/*",
    ];

    /// <summary>Describes the files below a folder; null when there are none.</summary>
    /// <param name="localStorageAssetPath">By default the copy of the game's data on this device.</param>
    /// <param name="editorOutPath">Always empty on a device, where nothing is saved either.</param>
    /// <param name="appendFileHash">Gives the files names with their digests, when these are computed.</param>
    public static AssetsVersionManifest? Scan(
        string? localStorageAssetPath, out string editorOutPath, bool editorSave = false, bool computeFileHash = true, int? version = null, bool appendFileHash = false)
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
        !ignoreFiles.Contains(relativePath) && !Array.Exists(ignoreFilePathPatterns, pattern => StringUtils.MatchWildcard(relativePath, pattern, true));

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
                if (isRenaming && asset.md5.Length > 0) Rename(StringUtils.CombinePath(root, path), MakePath(root, folder, $"{asset.name}_{asset.md5}", extension));
                asset._owner = this;
                found.Add(asset);
                places.Add((folder, extension));
                totalSize += asset.size;
                totalFileCount++;
            }
            List<string> folders = OrderByUse(places.Select(static place => place.Folder)), extensions = OrderByUse(places.Select(static place => place.Extension));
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

    /// <summary>Each text once; among those used equally often the one met first comes first.</summary>
    static List<string> OrderByUse(IEnumerable<string> texts) =>
        [.. texts.GroupBy(static text => text).OrderByDescending(static uses => uses.Count()).Select(static uses => uses.Key)];

    static Dictionary<string, int> IndexTexts(List<string> texts)
    {
        var indices = new Dictionary<string, int>(texts.Count, StringComparer.Ordinal);
        for (int i = 0; i < texts.Count; i++) indices.TryAdd(texts[i], i);
        return indices;
    }
}
