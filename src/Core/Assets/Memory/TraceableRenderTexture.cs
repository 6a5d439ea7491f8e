using System;
using System.Collections.Generic;
using System.Numerics;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>
/// A render texture whose memory counts among that of the assets. One that was borrowed counts until the engine has really let go of it. Main thread.
/// </summary>
public struct TraceableRenderTexture : IDisposable
{
    const int ScanInterval = 4;

    /// <summary>Borrowed ones that were handed back, and still exist.</summary>
    static readonly Dictionary<RenderTexture, ulong> _collectedTemporaryRTs = [];
    static bool _memoryTracingEnabled = true, _isScanning;
    static int _frames;

    ulong _id;
    readonly bool _isTemporary, _isOwner;

    public TraceableRenderTexture(int width, int height, int depth, RenderTextureFormat format = RenderTextureFormat.Default)
        : this(new RenderTexture(width, height, depth, format), false, true) { }

    TraceableRenderTexture(RenderTexture texture, bool isTemporary, bool isOwner)
    {
        (raw, _isTemporary, _isOwner) = (texture, isTemporary, isOwner);
        if (!isOwner) return;
        if (!_collectedTemporaryRTs.Remove(texture, out _id)) _id = Register(texture);
    }

    public RenderTexture? raw { get; private set; }

    public static bool memoryTracingEnabled
    {
        get => _memoryTracingEnabled;
        set
        {
            if (_memoryTracingEnabled != value) ULogFile.Shared.instance.Log("TraceableRenderTexture.memoryTracingEnabled: {0}", value);
            _memoryTracingEnabled = value;
        }
    }

    public static TraceableRenderTexture GetTemporary(int width, int height, int depthBuffer = 0, RenderTextureFormat format = RenderTextureFormat.Default) =>
        new(RenderTexture.GetTemporary(width, height, depthBuffer, format), true, true);

    /// <summary>Somebody else's texture, which is not released here.</summary>
    public static implicit operator TraceableRenderTexture(RenderTexture texture) => new(texture, false, false);
    public static implicit operator RenderTexture?(TraceableRenderTexture texture) => texture.raw;
    public static implicit operator bool(TraceableRenderTexture texture) => texture.raw != null;

    /// <summary>Releases the texture or hands it back, once.</summary>
    public void Dispose()
    {
        RenderTexture? texture = raw;
        raw = null;
        if (texture == null || !_isOwner) return;
        if (!_isTemporary)
        {
            Unregister(_id);
            texture.Release();
            return;
        }
        if (!_collectedTemporaryRTs.TryAdd(texture, _id)) return;
        RenderTexture.ReleaseTemporary(texture);
        _isScanning = _isScanning || EngineUtils.RegisterGlobalLateUpdate(Scan, int.MaxValue);
    }

    static void Scan()
    {
        if (++_frames % ScanInterval != 0) return;
        foreach ((RenderTexture texture, ulong id) in _collectedTemporaryRTs)
        {
            if (texture != null) continue;
            Unregister(id);
            _collectedTemporaryRTs.Remove(texture!);
        }
    }

    /// <summary>0 for a texture that does not count.</summary>
    static ulong Register(RenderTexture texture)
    {
        if (!_memoryTracingEnabled || !AssetMemoryRecordsManager.valid) return 0;
        // Other records have small numbers.
        ulong id = 1UL << 32 | (uint)texture.instanceId;
        AssetMemoryRecordsManager.sharedInstance!.AddRef(id, texture, AssetType.Texture, EstimateSize(texture));
        return id;
    }

    static void Unregister(ulong id)
    {
        if (id != 0 && AssetMemoryRecordsManager.valid) AssetMemoryRecordsManager.sharedInstance!.DecRef(id);
    }

    /// <summary>Bytes of all levels and of the depth buffer.</summary>
    internal static long EstimateSize(RenderTexture texture)
    {
        long total = 0;
        for (int width = texture.width, height = texture.height; ; width /= 2, height /= 2)
        {
            long pixels = (long)width * height * Math.Max(1, texture.antiAliasing);
            total += pixels * BitsPerPixel(texture.format) / 8 + pixels * texture.depth switch { 24 or 32 => 4, 16 => 2, _ => 0 };
            if (texture.mipmapCount < 2 || !BitOperations.IsPow2(width) || !BitOperations.IsPow2(height) || width < 2 || height < 2) return total;
        }
    }

    static int BitsPerPixel(RenderTextureFormat format) => format switch
    {
        RenderTextureFormat.R8 => 8,
        RenderTextureFormat.RGB565 or RenderTextureFormat.ARGB4444 or RenderTextureFormat.ARGB1555 or RenderTextureFormat.RHalf or RenderTextureFormat.RG16 or RenderTextureFormat.R16 => 16,
        RenderTextureFormat.Depth or RenderTextureFormat.Shadowmap => 24,
        RenderTextureFormat.BGR101010_XR => 30,
        RenderTextureFormat.BGRA10101010_XR => 40,
        RenderTextureFormat.ARGBHalf or RenderTextureFormat.DefaultHDR or RenderTextureFormat.ARGB64 or RenderTextureFormat.RGFloat or RenderTextureFormat.RGInt or RenderTextureFormat.RGBAUShort => 64,
        RenderTextureFormat.ARGBFloat or RenderTextureFormat.ARGBInt => 128,
        _ => 32,
    };
}
