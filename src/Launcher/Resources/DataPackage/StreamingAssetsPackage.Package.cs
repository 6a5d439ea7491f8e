using System;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Launcher;

public static partial class StreamingAssetsPackage
{
    /// <summary>A zip archive in memory. Any thread may read.</summary>
    sealed class Package : IDisposable
    {
        readonly MemoryBlock _data;
        readonly ZipPackage _archive;

        Package(MemoryBlock data) => (_data, _archive) = (data, new ZipPackage(data.Open()));

        /// <summary>Opens an archive, which owns the data from now on. Null when size or digest are wrong; the log says so.</summary>
        /// <param name="title">How the log calls this.</param>
        /// <param name="checkSize">Below 1 any size will do.</param>
        /// <param name="checkHash">Without one nothing is compared.</param>
        internal static Package? Open(string title, MemoryBlock data, long checkSize, string? checkHash, uint checkCrc32)
        {
            try
            {
                bool isRight = UDebug.Ensure(checkSize < 1 || checkSize == data.Length, "package size mismatch!")
                    && UDebug.Ensure(string.IsNullOrEmpty(checkHash) || CheckHashMD5(data.Span, checkHash, checkCrc32), "package hash mismatch!");
                if (isRight)
                {
                    var package = new Package(data);
                    ZipEntry[] files = [.. package._archive.Entries.Where(static entry => !entry.IsFolder)];
                    string size = StringUtils.FormatMemorySize(files.Sum(static file => file.Size));
                    ULogFile.Shared.instance.Log($"{title}\nTotal Count = {files.Length}, Size = {size}, Unmanaged = {data.IsNative}\n\n\n");
                    return package;
                }
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
            }
            data.Dispose();
            return null;
        }

        internal ZipEntry? Find(string name) => _archive.Find(name) is { IsFolder: false } entry ? entry : null;

        public void Dispose()
        {
            _archive.Dispose();
            _data.Dispose();
        }
    }
}
