namespace Morvek.Base;

// The installed package is read by one thread at a time.
partial class StreamingAssetsLoader
{
    /// <summary>Whether files in subfolders of the package are found, too.</summary>
    public static bool EnableFullCache = true;

    static readonly object _AndroidLoader_locker = new();
    internal static StreamingAssetsLoader_Android? _AndroidLoader;

    static (int length, byte[]? bytes) ReadPackageEntry(string path, bool useBytesPool, ref AssetLocation location)
    {
        lock (_AndroidLoader_locker)
        {
            if (_AndroidLoader is { allCached: false } && EnableFullCache)
            {
                _AndroidLoader.Dispose();
                _AndroidLoader = null;
            }
            _AndroidLoader ??= new StreamingAssetsLoader_Android(EnableFullCache);
            (int length, byte[]? bytes) read = _AndroidLoader.LoadBytes(path, out AssetLocation found, useBytesPool);
            if (read.bytes != null) location = found;
            return read;
        }
    }
}
