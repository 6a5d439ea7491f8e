using System;
using Engine;

namespace Morvek.Pylonix;

// What the first bytes of a stored bundle tell; their form is that of StoredBundle. Any thread.
partial class AssetBundleCache
{
    /// <summary>Every container is longer.</summary>
    const int HeadSize = 64;

    /// <summary>Where the container begins in a file; all empty for a file that cannot be used.</summary>
    /// <param name="encrypted">The engine cannot open the file as it lies.</param>
    public readonly record struct ABFileTag(string? fullPath, long fileSize, bool encrypted, long offset);

    /// <summary>What a decoder tells of a file.</summary>
    public struct ABInfo
    {
        public int format, offset;
    }

    /// <summary>Finds the container and makes its signature readable; true when it was hidden.</summary>
    /// <param name="trim">Moves the container to the start of the bytes.</param>
    /// <param name="readOnly">Changes nothing.</param>
    public static bool _decrypt_ab_header(Span<byte> bytes, out int offset, bool trim, bool readOnly)
    {
        offset = StoredBundle.FindStart(bytes);
        Span<byte> container = bytes[offset..];
        if (readOnly) return StoredBundle.IsHidden(container);
        bool isHidden = StoredBundle.Reveal(container);
        if (trim && offset > 0) container.CopyTo(bytes);
        return isHidden;
    }

    public static unsafe ABFileTag ReadAssetBundleFileTag(string fullPath)
    {
        if (!Glue.IsFile(fullPath)) return default;
        if (NativeBundleOffsetParser is { } parse && !AssetBundleManager.DisableNativeBundleDecompressor)
        {
            int size = 0, start = parse(ref fullPath, ref size);
            return size > 0 ? new ABFileTag(fullPath, size, false, start) : default;
        }
        byte* head = stackalloc byte[HeadSize];
        if (Glue.ReadFileBytesUnsafe(fullPath, head, HeadSize, 0, out int fileSize) < 1 || fileSize <= HeadSize) return default;
        bool isHidden = _decrypt_ab_header(new Span<byte>(head, HeadSize), out int offset, trim: false, readOnly: true);
        return new ABFileTag(fullPath, fileSize, isHidden, offset);
    }
}
