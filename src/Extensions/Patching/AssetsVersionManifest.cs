using System;
using System.Buffers;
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

    internal const int DigestSuffixLength = 33;

    static readonly SearchValues<char> s_hexDigits = SearchValues.Create("0123456789abcdefABCDEF");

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

    /// <summary>Takes a digest off the end of a name, of which something must be left.</summary>
    public static string DetachSuffixHash32(string? fileNameWithoutExtension, out string hash32)
    {
        string name = fileNameWithoutExtension ?? "";
        bool hasDigest = name.Length > DigestSuffixLength && HasDigest(name);
        hash32 = hasDigest ? name[^(DigestSuffixLength - 1)..] : "";
        return hasDigest ? name[..^DigestSuffixLength] : name;
    }

    /// <summary>Whether the name ends with "_" and a digest.</summary>
    internal static bool HasDigest(string name) =>
        name.Length >= DigestSuffixLength && name[^DigestSuffixLength] == '_' && !name.AsSpan(name.Length - DigestSuffixLength + 1).ContainsAnyExcept(s_hexDigits);
}
