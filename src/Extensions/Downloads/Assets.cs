using System;
using System.IO;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.Downloader;

/// <summary>Where downloads come from and where they go.</summary>
public static class Assets
{
    public const string RootName = "__download_cache__";

    /// <summary>The list of resource versions.</summary>
    public static string UpdateInfoURL = "";
    /// <summary>The address below which the files of the chosen version lie.</summary>
    public static string DownloadURL = "";

    public static bool OfflineMode = true;
    public static Platform Platform = Utility.GetPlatform();
    /// <summary>What stands before the path of a local file in an address.</summary>
    public static string Protocol = Utility.GetProtocol();

    public static string DownloadDataPath { get; set; } = $"{ProjectPath.persistentDataPath}/{RootName}";

    public static bool IsWebGLPlatform => Platform == Platform.WebGL;

    /// <summary>"#", "?" and "%" may stand in the names of files, but not in addresses.</summary>
    public static string GetDownloadURL(string filename) => $"{DownloadURL}/{Uri.EscapeDataString(filename).Replace("%2F", "/")}";
    public static string GetDownloadDataPath(string filename) => MakeFolderFor($"{DownloadDataPath}/{filename}");
    public static string GetTemporaryCachePath(string filename) => MakeFolderFor($"{Application.temporaryCachePath}/{filename}");

    public static bool IsDownloaded(Downloadable item)
    {
        var file = new FileInfo(GetDownloadDataPath(item.file));
        return file.Exists && (ulong)file.Length == item.size;
    }

    // Files are known by their records only, not by a path or a key.
    public static bool IsDownloaded(string path) => false;
    public static bool IsPlayerAsset(string key) => false;
    public static void Initialize() { }

    static string MakeFolderFor(string path)
    {
        Utility.CreateDirectoryIfNecessary(path);
        return path;
    }
}
