using System;
using System.Collections.Concurrent;

namespace Engine;

/// <summary>
/// An object of the graphics device that goes with its owner: disposed with it, or freed by the main thread before the next frame's pictures when the
/// owner was only collected, or went while a picture is made that may still draw with it.
/// </summary>
sealed class DeviceMemory(DeviceObject kind, int id) : IDisposable
{
    static readonly ConcurrentQueue<(DeviceObject Kind, int Id)> s_abandoned = new();

    bool _disposed;

    internal int Id => id;

    public void Dispose()
    {
        if (_disposed) return;
        _disposed = true;
        GC.SuppressFinalize(this);
        if (MainThread.IsCurrent && !Picture.IsAnyOpen) Graphics.Device.Delete(kind, id);
        else s_abandoned.Enqueue((kind, id));
    }

    ~DeviceMemory() => s_abandoned.Enqueue((kind, id));

    internal static void FreeAbandoned()
    {
        while (s_abandoned.TryDequeue(out var item)) Graphics.Device.Delete(item.Kind, item.Id);
    }
}
