using System;
using System.Collections.Generic;
using System.IO;

namespace Morvek.Modules.Downloader;

/// <summary>A file of the content server and its place on this device.</summary>
public sealed class DownloadContent
{
    public enum Status { Default = 0, Downloaded = 1, Downloading = 2 }

    /// <summary>By address; only those that were asked for with the cache.</summary>
    public static readonly Dictionary<string, DownloadContent> Contents = new(StringComparer.Ordinal);

    public string url = "", savePath = "";
    /// <summary>The digest of a file without a byte.</summary>
    internal const string HashOfNothing = "d41d8cd98f00b204e9800998ecf8427e";

    /// <summary>Lower-case MD5; an empty one is not checked.</summary>
    public string hash = "";
    /// <summary>0 when it is not known.</summary>
    public ulong size;
    public ulong downloadedBytes;
    public Status status;

    public ulong downloadSize => size - downloadedBytes;

    /// <param name="useCache">A content of the same address is used again, whatever else is asked for.</param>
    public static DownloadContent Get(string url, string savePath, string? hash = null, ulong size = 0, bool useCache = false)
    {
        if (useCache && Contents.TryGetValue(url, out DownloadContent? known)) return known;
        var content = new DownloadContent { url = url, savePath = savePath, hash = hash ?? "", size = size };
        if (useCache) Contents[url] = content;
        return content;
    }

    /// <summary>What is on the device now.</summary>
    public ulong GetDownloadedBytes() => downloadedBytes = File.Exists(savePath) ? (ulong)new FileInfo(savePath).Length : 0;

    public void Clear()
    {
        if (File.Exists(savePath)) File.Delete(savePath);
        downloadedBytes = 0;
        status = Status.Default;
    }
}
