using System;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.PatchSystem;
using Morvek.Pylonix;
using Asset = Morvek.Modules.PatchSystem.AssetsVersionManifest.Asset;
using BundleInfo = Morvek.Core.Internal.AssetBundleManifest.BundleInfo;

namespace Launcher;

/// <summary>
/// Gives the readers of data files what lies in zip archives in memory: one with the whole data folder, and any number of expansion packages
/// with bundles. Bundles that only the server has are downloaded when they are asked for. Main thread, but for reading.
/// </summary>
public static partial class StreamingAssetsPackage
{
    const string BundleFolder = "AssetBundles/", BundleExtension = ".ab", ManifestName = "AssetBundleManifest.json";

    /// <summary>In place of the size of a file that no package holds.</summary>
    const int NotFound = -1, NoSuchBundle = -2;
    /// <summary>The type of an unload after which the bundle is opened again at once.</summary>
    const int OpenedAgain = -1;

    static bool s_isSetUp;
    static MemoryBlock? s_stored;
    static volatile Package? s_base;
    /// <summary>Expansion packages in the order in which they were mounted. Replaced as a whole, as any thread reads it; null before the first one.</summary>
    static volatile (string Name, Package Package)[]? s_expansions;

    /// <summary>Makes the packages visible to the readers of data files.</summary>
    public static void Setup()
    {
        if (s_isSetUp) return;
        s_isSetUp = true;
        StreamingAssetsLoader.SetPackageFileAPI("RunPackageFileCommand", (Func<Dataset, Dataset?>)RunCommand);
        StreamingAssetsLoader.SetFindPackageFileHook(FindFile);
        StreamingAssetsLoader.SetPackageFileSizeHook(FindSize);
        StreamingAssetsLoader.SetPackageInstallChecker(static () => s_base != null);
        AssetBundleManager._OnBundleUnload -= OnBundleUnload;
        AssetBundleManager._OnBundleUnload += OnBundleUnload;
    }

    public static bool IsOpenedForPlaying() => s_isSetUp && s_base != null;

    /// <summary>Whether the game's bundles are in a package, so that none has to be fetched.</summary>
    public static bool containsAssetBundle => s_isSetUp
        && (s_base?.Find(BundleFolder + ManifestName)?.Size > 0 || s_expansions?.Any(static mounted => mounted.Package.Find(ManifestName)?.Size > 0) == true);

    /// <summary>Opens the package of the data folder out of the bytes, the stored download, or a native block, which then belongs to it.</summary>
    public static bool Open(
        byte[]? bytes, nint unmanagedMemoryPtr = 0, int unmanagedMemorySize = 0, long checkSize = 0, string? checkHash = null, uint checkCrc32 = 0)
    {
        Setup();
        if (s_base != null)
        {
            ULogFile.Shared.instance.LogWarning("StreamingAssetsPackage is already opened.");
            return true;
        }
        MemoryBlock? data = bytes is { Length: > 0 } ? new MemoryBlock(bytes) : s_stored;
        if (data == s_stored) s_stored = null;
        if (data == null && unmanagedMemoryPtr != 0 && unmanagedMemorySize > 0) data = new MemoryBlock(unmanagedMemoryPtr, unmanagedMemorySize);
        if (data == null)
        {
            ULogFile.Shared.instance.LogError("StreamingAssetsPackage.Open input data is null or empty.");
            return false;
        }
        s_base = Package.Open("StreamingAssetsPackage.Open", data, checkSize, checkHash, checkCrc32);
        return s_base != null;
    }

    /// <summary>Keeps a finished download for <see cref="Open"/>.</summary>
    public static bool Store(WebRequest? request)
    {
        s_stored?.Dispose();
        s_stored = TakeBody(request);
        return s_stored != null;
    }

    internal static bool IsMounted(string name) => s_expansions?.Any(mounted => mounted.Name == name) == true;

    public static bool OpenExPackage(string name, WebRequest? request, long checkSize, string? checkHash, uint checkCrc32)
    {
        Setup();
        (string Name, Package Package)[] mounted = s_expansions ??= [];
        if (IsMounted(name))
        {
            ULogFile.Shared.instance.LogError("The Expasion package '{0}' is already mounted.", name);
            return false;
        }
        if (TakeBody(request) is not { } data) return false;
        Package? package = Package.Open($"StreamingAssetsPackage.OpenExPackage( '{name}' )", data, checkSize, checkHash, checkCrc32);
        if (package == null) return false;
        s_expansions = [.. mounted, (name, package)];
        return true;
    }

    public static void Close()
    {
        ULogFile.Shared.instance.Log("StreamingAssetsPackage.Close");
        (Package? opened, (string, Package Package)[] mounted) = (s_base, s_expansions ?? []);
        (s_base, s_expansions, s_isSetUp) = (null, null, false);
        AssetBundleManager._OnBundleUnload -= OnBundleUnload;
        opened?.Dispose();
        foreach ((_, Package package) in mounted) package.Dispose();
        s_stored?.Dispose();
        s_stored = null;
    }

    /// <summary>Opens a file of the data folder's own package.</summary>
    public static (bool found, ZipEntry? entry) TryOpenFile(string path, out Stream? stream, out long streamLength)
    {
        ZipEntry? entry = s_base?.Find(path);
        (stream, streamLength) = entry == null ? (null, NotFound) : (Open(entry, path), entry.Size);
        return (entry != null, entry);
    }

    static Stream Open(ZipEntry entry, string path)
    {
        FileUtils.SendFileLoadEvent(path);
        return entry.Open();
    }

    static (long, Stream?) FindFile(string path)
    {
        if (FindEntry(path) is { } entry) return (entry.Size, Open(entry, path));
        if (FindNetworkFile(path) is { } asset) return (asset.size, NetworkBundles.LoadedData(asset)?.Open());
        using var scope = new ULogFile.EnableStackTraceScope(0);
        ULogFile.Shared.instance.LogError("Load file from package failed: '{0}'", path);
        return (SizeOfMissing(path), null);
    }

    static long FindSize(string path) => FindEntry(path)?.Size ?? FindNetworkFile(path)?.size ?? SizeOfMissing(path);

    static int SizeOfMissing(string path) => s_expansions != null && IsBundlePath(path) ? NoSuchBundle : NotFound;

    static ZipEntry? FindEntry(string path) => s_base?.Find(path) ?? FindExpansionEntry(path);

    static ZipEntry? FindExpansionEntry(string path)
    {
        if (!IsBundlePath(path)) return null;
        string name = path[BundleFolder.Length..];
        foreach ((_, Package package) in s_expansions ?? [])
        {
            if (package.Find(name) is { } entry) return entry;
        }
        return null;
    }

    static bool IsBundlePath(string path) => path.StartsWith(BundleFolder, StringComparison.OrdinalIgnoreCase);

    static Asset? FindNetworkFile(string path) => IsBundlePath(path) && path.EndsWith(BundleExtension, StringComparison.OrdinalIgnoreCase)
        ? NetworkBundles.Find(path[BundleFolder.Length..^BundleExtension.Length])
        : null;

    /// <summary>Answers "info" and "download" for bundles; the caller gives the answer back to the pool.</summary>
    static Dataset RunCommand(Dataset arguments)
    {
        Dataset answer = Dataset.FromPool(Dataset.Type.HashTable);
        string path = arguments.Get<string>("path") ?? "";
        string? command = arguments.Get<string>("cmd");
        if (command is not ("info" or "download") || !IsBundlePath(path)) return answer;
        if (FindNetworkFile(path) is { } asset)
        {
            answer.Set("location", "Web");
            answer.Set("size", (long)asset.size);
            if (command == "download") NetworkBundles.Download(asset, answer);
        }
        else if (FindExpansionEntry(path) is { } entry)
        {
            answer.Set("location", "Builtin");
            answer.Set("size", entry.Size);
        }
        else
        {
            ULogFile.Shared.instance.Log("Run package command for file '{0}' is failed.", path);
        }
        return answer;
    }

    /// <summary>Frees the bytes; a download that runs ends by itself.</summary>
    public static void ReleaseNetworkBundle(Asset asset) => NetworkBundles.Release(asset);

    /// <summary>Frees the bytes of an unloaded bundle, unless it is opened again at once.</summary>
    /// <param name="type">As <see cref="AssetBundleManager._OnBundleUnload"/> tells it.</param>
    public static void OnBundleUnload(AssetBundle? bundle, bool unloadAllLoadedObjects, BundleInfo bundleInfo, int type)
    {
        if (type != OpenedAgain && NetworkBundles.Find(bundleInfo.id) is { } asset) NetworkBundles.Release(asset);
    }

    /// <summary>The counterpart of <see cref="OnBundleUnload"/>; there is nothing to do for a bundle that was loaded.</summary>
    public static void OnBundleLoaded(AssetBundle? bundle, BundleInfo bundleInfo, bool loadedFromRequest, bool loadFromMemory) { }

    /// <summary>Nothing is opened before the game plays.</summary>
    public static void PrepareInPlayMode() { }

    /// <summary>There is no package that opens by itself.</summary>
    public static bool Exists() => false;
    public static void LazyLoad() { }

    public static string DetachSuffixHash32(string? fileNameWithoutExtension, out string hash32) =>
        AssetsVersionManifest.DetachSuffixHash32(fileNameWithoutExtension, out hash32);
    public static char _ToHex(int i) => NativeAPI._ToHex(i);

    static MemoryBlock? TakeBody(WebRequest? request) =>
        request is { isDone: true, result: WebRequestResult.Success, downloadHandler.data: { Length: > 0 } body } ? new MemoryBlock(body) : null;

    /// <summary>Whether the data has every digest that is given.</summary>
    internal static bool CheckHashMD5(ReadOnlySpan<byte> data, string? hash, uint crc32) =>
        (crc32 == 0 || Crc32.Compute(data) == crc32) && (string.IsNullOrEmpty(hash) || Convert.ToHexStringLower(MD5.HashData(data)) == hash);
}
