using System;
using System.Threading;

namespace Engine;

/// <summary>Bytes of a mesh with their copy on the device; only what changed is sent there.</summary>
sealed class MeshBuffer(BufferKind kind) : IDisposable
{
    static int s_lastVersion;

    byte[] _data = [];
    DeviceMemory? _memory;
    int _sentLength = -1, _changedFrom = int.MaxValue, _changedTo;

    internal int Length { get; private set; }

    /// <summary>Another number, and a higher one, after every change to any buffer. Workers fill those of meshes that they read.</summary>
    internal int Version { get; private set; }

    internal ReadOnlySpan<byte> Data => _data.AsSpan(0, Length);

    /// <summary>Keeps what fits; new bytes are zero.</summary>
    internal void Resize(int length)
    {
        if (length > _data.Length) Array.Resize(ref _data, length);
        if (length > Length) _data.AsSpan(Length, length - Length).Clear();
        _changedTo = Math.Min(_changedTo, length);
        Length = length;
        Version = Interlocked.Increment(ref s_lastVersion);
    }

    /// <summary>The part that the caller is about to write.</summary>
    internal Span<byte> Change(int start, int length)
    {
        var part = _data.AsSpan(0, Length).Slice(start, length);
        _changedFrom = Math.Min(_changedFrom, start);
        _changedTo = Math.Max(_changedTo, start + length);
        Version = Interlocked.Increment(ref s_lastVersion);
        return part;
    }

    internal void Upload(bool dynamic)
    {
        var device = Graphics.Device;
        _memory ??= new DeviceMemory(DeviceObject.Buffer, device.CreateBuffer(kind));
        int changed = _changedTo - _changedFrom;
        if (Length != _sentLength || changed > Length / 2) device.FillBuffer(_memory.Id, Data, dynamic ? BufferUse.Dynamic : BufferUse.Static);
        else if (changed > 0) device.WriteBuffer(_memory.Id, _changedFrom, Data.Slice(_changedFrom, changed));
        (_sentLength, _changedFrom, _changedTo) = (Length, int.MaxValue, 0);
    }

    /// <summary>Leaves only the device's copy.</summary>
    internal void DropData() => (_data, Length) = ([], 0);

    internal int DeviceId => _memory?.Id ?? 0;

    internal void FreeMemory()
    {
        _memory?.Dispose();
        (_memory, _sentLength) = (null, -1);
    }

    public void Dispose() => _memory?.Dispose();
}
