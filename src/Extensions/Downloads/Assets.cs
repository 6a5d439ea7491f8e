using Morvek.Base;

namespace Morvek.Modules.Downloader;

/// <summary>Where downloads come from and where they go.</summary>
public static class Assets
{
    public const string RootName = "__download_cache__";

    /// <summary>The list of versions, and below which address the files of the chosen one lie.</summary>
    public static string UpdateInfoURL = "", DownloadURL = "";

    public static string DownloadDataPath { get; set; } = $"{ProjectPath.persistentDataPath}/{RootName}";
}
