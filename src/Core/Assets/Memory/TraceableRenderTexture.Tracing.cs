/*
 * Keeps a table of the render textures in use and charges their estimated size to
 * AssetMemoryRecordsManager. Trace enters a texture and Charge books it under an id made from its
 * instance id; Resize books it anew after a change, and Forget or the regular Scan takes it off.
 * The tables are static and have no lock, so the calls must come from one thread.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Numerics;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

// Which textures there are, and what they take.
partial struct TraceableRenderTexture
{
    const int ScanInterval = 4;

    /// <summary>
    /// A destroyed texture compares equal to null but still serves as a key, which is how Scan
    /// finds and removes it.
    /// </summary>
    static readonly Dictionary<RenderTexture, Record> s_traced = [];
    /// <summary>Borrowed ones that were handed back, and still exist.</summary>
    static readonly HashSet<RenderTexture> s_handedBack = [];
    static bool _memoryTracingEnabled = true, s_isScanning;
    static int s_frames;

    /// <param name="id">Under which the memory is charged; 0 when it is not.</param>
    readonly record struct Record(ulong id, int frame, string owner, string filePath, int line);

    /// <summary>
    /// Switching it off only stops new charges. Textures are still listed, and what was charged
    /// before stays until it is discharged.
    /// </summary>
    public static bool memoryTracingEnabled
    {
        get => _memoryTracingEnabled;
        set
        {
            if (_memoryTracingEnabled != value) ULogFile.Shared.instance.Log("TraceableRenderTexture.memoryTracingEnabled: {0}", value);
            _memoryTracingEnabled = value;
        }
    }

    /// <summary>Textures are traced as soon as there are frames in which somebody can look for those that have gone.</summary>
    public static bool enabled => s_isScanning = s_isScanning || EngineUtils.RegisterGlobalLateUpdate(Scan, int.MaxValue);

    /// <summary>A line for each texture: what it takes, and who made it.</summary>
    public static IEnumerable<string> Describe() => s_traced.Where(static entry => entry.Key != null).Select(static entry =>
        $"{entry.Key.name} ({entry.Key.width} x {entry.Key.height}) = {StringUtils.FormatMemorySize(EstimateSize(entry.Key))}, "
        + $"by {entry.Value.owner} ({Path.GetFileName(entry.Value.filePath)}:{entry.Value.line}) in frame {entry.Value.frame}");

    /// <summary>The first one who borrowed a texture stays known as its maker.</summary>
    static void Trace(RenderTexture texture, string owner, string filePath, int line)
    {
        if (!enabled) return;
        // A texture that is borrowed again keeps its id, so it is charged once, and only the frame
        // is renewed.
        s_traced[texture] = s_traced.TryGetValue(texture, out Record known) ? known with { frame = Time.frameCount } : new Record(Charge(texture), Time.frameCount, owner, filePath, line);
    }

    static void Forget(RenderTexture texture)
    {
        // The charge goes together with the entry, so a second call finds nothing and gives back
        // nothing.
        if (s_traced.Remove(texture, out Record record)) Discharge(record.id);
    }

    static void Resize<T>(RenderTexture texture, T value, Action<RenderTexture, T> change)
    {
        // The change comes first because Charge measures the texture anew. The old charge must go
        // before that, since the id stays the same and AddRef would otherwise just raise the count
        // of the old record.
        change(texture, value);
        if (!s_traced.TryGetValue(texture, out Record record) || record.id == 0) return;
        Discharge(record.id);
        s_traced[texture] = record with { id = Charge(texture) };
    }

    static void Scan()
    {
        if (++s_frames % ScanInterval != 0) return;
        // Removing entries does not disturb the enumeration of a Dictionary in modern .NET, but
        // adding one here would.
        foreach (RenderTexture texture in s_traced.Keys)
        {
            if (texture != null) continue;
            Forget(texture!);
            s_handedBack.Remove(texture!);
        }
    }

    static ulong Charge(RenderTexture texture)
    {
        // An id of 0 marks the texture as traced but not charged, and Discharge and Resize then
        // leave the totals alone.
        if (!_memoryTracingEnabled || !AssetMemoryRecordsManager.valid) return 0;
        // Other records have small numbers.
        ulong id = 1UL << 32 | (uint)texture.instanceId;
        // AddRef does the charging and is not a mere check, so it must stay even if the assertion
        // is taken out.
        UDebug.Ensure(AssetMemoryRecordsManager.sharedInstance!.AddRef(id, texture, AssetType.Texture, EstimateSize(texture)) == 1, "The render texture was charged before.");
        return id;
    }

    static void Discharge(ulong id)
    {
        if (id != 0 && AssetMemoryRecordsManager.valid) AssetMemoryRecordsManager.sharedInstance!.DecRef(id);
    }

    /// <summary>Bytes of all levels and of the depth buffer.</summary>
    internal static long EstimateSize(RenderTexture texture)
    {
        // For the Depth format the bits per pixel already stand for the depth, so no separate
        // buffer is added.
        int depthBytes = texture.format == RenderTextureFormat.Depth ? 0 : texture.depth switch { 24 or 32 => 4, 16 => 2, _ => 0 };
        long total = 0;
        for (int width = texture.width, height = texture.height; ; width /= 2, height /= 2)
        {
            long pixels = (long)width * height * Math.Max(1, texture.antiAliasing);
            total += pixels * BitsPerPixel(texture.format) / 8 + pixels * depthBytes;
            // Only the first level counts unless both sides are powers of two: 100 x 50 stops at
            // once, while 8 x 2 adds 4 x 1 and then stops.
            if (!texture.useMipMap || !texture.autoGenerateMips || !BitOperations.IsPow2(width) || !BitOperations.IsPow2(height) || width < 2 || height < 2) return total;
        }
    }

    /// <summary>
    /// Formats that are not listed count as 32 bits, so a wider one has to be added here or it is
    /// estimated too low.
    /// </summary>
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
