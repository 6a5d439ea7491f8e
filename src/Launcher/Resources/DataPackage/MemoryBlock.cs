using System;
using System.IO;
using System.Runtime.InteropServices;
using Morvek.Base;

namespace Launcher;

/// <summary>Bytes that stay where they are until they are given back, so that native code can read them too.</summary>
public sealed unsafe class MemoryBlock : IDisposable
{
    readonly byte[]? _bytes;
    GCHandle _pin;
    (int length, nint block) _native;

    public MemoryBlock(byte[] bytes)
    {
        (_bytes, _pin) = (bytes, GCHandle.Alloc(bytes, GCHandleType.Pinned));
        (Address, Length) = (_pin.AddrOfPinnedObject(), bytes.Length);
    }

    /// <summary>Takes over a block of the process heap.</summary>
    public MemoryBlock(nint block, int length) => (Address, Length, _native) = (block, length, (length, block));

    public nint Address { get; private set; }
    public int Length { get; private set; }

    public bool IsNative => _bytes == null;

    public ReadOnlySpan<byte> Span => new((void*)Address, Length);

    /// <summary>Opens a stream, which must be closed before a native block is given back.</summary>
    public Stream Open() => _bytes != null ? new MemoryStream(_bytes, false) : new UnmanagedMemoryStream((byte*)Address, Length);

    public void Dispose()
    {
        (Address, Length) = (0, 0);
        if (_pin.IsAllocated) _pin.Free();
        StreamingAssetsLoader.FreeMemory(ref _native);
    }
}
