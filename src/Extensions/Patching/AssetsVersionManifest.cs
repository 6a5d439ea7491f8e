using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Modules.PatchSystem;

/// <summary>The data files of one resource version, with size and digest of each. Stored as "AssetsVersion.json".</summary>
public sealed partial class AssetsVersionManifest : DataAsset
{
    public const string RemoteVersioningFileName = "RemoteVersioning.json";
    public const string FileNameWithoutExtension = "AssetsVersion";
    public const string Extension = ".json";
    public const string FileName = FileNameWithoutExtension + Extension;
    public const string DevelopmentDirectoryName = "dev";

    public int version;
    public int totalFileCount;
    public long totalSize;
    public string buildTime = "";
    public string platform = "";
    /// <summary>The files carry their digest in their names.</summary>
    public bool appendHash;
    /// <summary>Each folder and each extension once; entries point into these.</summary>
    public List<string> pathList = [], extList = [];
    public List<Asset> assets = [];

    /// <summary>Throws on a text that is none.</summary>
    public static AssetsVersionManifest Read(string json) => RecordJson.Read<AssetsVersionManifest>(json);

    public void OnAfterDeserialize()
    {
        foreach (Asset asset in assets) asset._owner = this;
    }

    public void ClearAssets()
    {
        assets.Clear();
        assets.TrimExcess();
    }

    public static string DetachSuffixHash32(string? fileNameWithoutExtension, out string hash32)
    {
        hash32 = "";
        if (fileNameWithoutExtension is not { Length: >= 34 } name || name[^33] != '_') return fileNameWithoutExtension ?? "";
        if (name.AsSpan(name.Length - 32).ContainsAnyExcept(s_hexDigits)) return name;
        hash32 = name[^32..];
        return name[..^33];
    }

    static readonly System.Buffers.SearchValues<char> s_hexDigits = System.Buffers.SearchValues.Create("0123456789abcdefABCDEF");
}
