using System;
using System.IO;
using System.Threading;
using Microsoft.Win32.SafeHandles;

namespace Engine;

/// <summary>Where the bytes of a bundle lie. Any thread may read.</summary>
abstract class BundleData : IDisposable
{
    internal abstract long Length { get; }

    internal abstract void Read(long offset, Span<byte> target);

    public virtual void Dispose() { }

    protected static BundleException Cut() => new("it ends too early");
}

/// <summary>An open file, from an offset on. It may be replaced or deleted meanwhile; the open one stays as it was.</summary>
sealed class BundleFileData(string path, long start) : BundleData
{
    readonly SafeFileHandle _file = File.OpenHandle(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);

    internal override long Length => RandomAccess.GetLength(_file) - start;

    internal override void Read(long offset, Span<byte> target)
    {
        while (target.Length > 0)
        {
            int count = RandomAccess.Read(_file, target, start + offset);
            if (count == 0) throw Cut();
            offset += count;
            target = target[count..];
        }
    }

    public override void Dispose() => _file.Dispose();
}

/// <summary>A stream of the caller, who ends it after the unload.</summary>
sealed class BundleStreamData(Stream stream) : BundleData
{
    readonly Lock _lock = new();
    readonly long _start = stream.Position;

    internal override long Length { get; } = stream.Length - stream.Position;

    internal override void Read(long offset, Span<byte> target)
    {
        lock (_lock)
        {
            stream.Position = _start + offset;
            if (stream.ReadAtLeast(target, target.Length, false) < target.Length) throw Cut();
        }
    }
}

sealed class BundleMemoryData(byte[] data) : BundleData
{
    internal override long Length => data.Length;

    internal override void Read(long offset, Span<byte> target)
    {
        if (offset > data.Length - target.Length) throw Cut();
        data.AsSpan((int)offset, target.Length).CopyTo(target);
    }
}
