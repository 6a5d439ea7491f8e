using System;

namespace Morvek.Base;

// The installed package is read by one thread at a time.
partial class StreamingAssetsLoader
{
    /// <summary>Whether files in subfolders of the package are found, too.</summary>
    public static bool EnableFullCache = true;

    static readonly object _AndroidLoader_locker = new();
    internal static StreamingAssetsLoader_Android? _AndroidLoader;

    /// <summary>False also where the installed data is no package but a folder.</summary>
    public static bool InstalledPackageHas(string streamingAssetPath)
    {
        if (!GetStreamingAssetsPath().StartsWith(PackageAddress, StringComparison.Ordinal)) return false;
        lock (_AndroidLoader_locker) return InstalledPackage().Has(streamingAssetPath);
    }

    static (int length, byte[]? bytes) ReadPackageEntry(string path, bool useBytesPool, ref AssetLocation location)
    {
        lock (_AndroidLoader_locker)
        {
            (int length, byte[]? bytes) read = InstalledPackage().LoadBytes(path, out AssetLocation found, useBytesPool);
            if (read.bytes != null) location = found;
            return read;
        }
    }

    static StreamingAssetsLoader_Android InstalledPackage()
    {
        if (_AndroidLoader is { allCached: false } && EnableFullCache)
        {
            _AndroidLoader.Dispose();
            _AndroidLoader = null;
        }
        return _AndroidLoader ??= new StreamingAssetsLoader_Android(EnableFullCache);
    }
}
