using System;
using System.IO;
using Engine;
using Morvek.Base;

namespace Morvek.Pylonix;

/// <summary>What a loader opens: a container that begins somewhere in a file.</summary>
sealed record BundleSource(string path, BundleSource.Place place, long size, long offset)
{
    internal enum Place
    {
        /// <summary>The file as it lies in the game's data.</summary>
        InPlace,
        /// <summary>A plain copy that can be made again.</summary>
        Copy,
        /// <summary>In the data package, read through it.</summary>
        Package,
    }

    /// <summary>The download that still brings the file; none for files that are there.</summary>
    internal ID64 download { get; init; }

    internal bool Exists => place == Place.Package ? StreamingAssetsLoader.PackageFileExists(path) : File.Exists(path);

    /// <summary>Null when the data package has no such file.</summary>
    internal static BundleSource? FindInPackage(string path)
    {
        long size = StreamingAssetsLoader.GetPackageFileSize(path);
        if (size < 1) return null;
        using Dataset command = Dataset.FromPool(Dataset.Type.Default);
        command.Set("cmd", "download");
        command.Set("path", path);
        using Dataset? answer = StreamingAssetsLoader.RunPackageFileCommand(command);
        return new BundleSource(path, Place.Package, size, 0) { download = answer?.Get<ID64>("taskId") ?? default };
    }

    /// <summary>The container's bytes, with its signature readable; null when the file is cut.</summary>
    internal MemoryStream? ReadIntoMemory()
    {
        using Stream? file = place == Place.Package ? StreamingAssetsLoader.OpenPackageFileStream(path, out _) : File.OpenRead(path);
        if (file == null) return null;
        var data = new byte[size];
        if (file.ReadAtLeast(data, data.Length, throwOnEndOfStream: false) < data.Length) return null;
        int start = place == Place.Package ? StoredBundle.FindStart(data) : (int)offset;
        StoredBundle.Reveal(data.AsSpan(start));
        return new MemoryStream(data, start, data.Length - start, writable: false);
    }
}

/// <summary>What the first bytes of a stored bundle tell.</summary>
readonly record struct ABFileTag(long size, int offset, bool isHidden)
{
    /// <summary>No file below this size can be a bundle.</summary>
    const int HeadSize = 64;

    /// <summary>Null for a file that cannot be a bundle. Any thread.</summary>
    internal static ABFileTag? Read(string path)
    {
        try
        {
            using FileStream file = File.OpenRead(path);
            if (file.Length <= HeadSize) return null;
            Span<byte> head = stackalloc byte[HeadSize];
            file.ReadExactly(head);
            int start = StoredBundle.FindStart(head);
            return new ABFileTag(file.Length, start, StoredBundle.IsHidden(head[start..]));
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            return null;
        }
    }
}
