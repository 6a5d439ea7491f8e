/*
 * Wraps a render texture in a small handle that knows whether it has to release it, and charges
 * the texture's memory to AssetMemoryRecordsManager. The constructor and GetTemporary pass the
 * texture to Trace, which records the caller and charges the estimated size; setters that alter
 * the size go through Resize. Dispose takes a created texture off the books at once, whereas a
 * temporary one stays charged until Scan finds it destroyed. The tables are static and shared by
 * all handles, so a texture is looked up by itself and not by its handle.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Numerics;
using System.Runtime.CompilerServices;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>
/// A render texture that is counted in the memory of the assets, with the place in the code that created it. A temporary one counts until the engine
/// has really freed it. Main thread.
/// </summary>
public struct TraceableRenderTexture : IDisposable, IEquatable<TraceableRenderTexture>
{
    const int ScanInterval = 4;

    /// <summary>
    /// A created texture is owned and not temporary, a borrowed one is both, and a wrapped one is
    /// neither. Dispose chooses by these two.
    /// </summary>
    readonly bool _isTemporary, _isOwner;

    static readonly Dictionary<RenderTexture, Record> s_traced = [];
    /// <summary>Temporary textures that were released and still exist.</summary>
    static readonly HashSet<RenderTexture> s_handedBack = [];
    static bool s_memoryTracingEnabled = true, s_isScanning;
    static int s_frames;

    /// <summary>
    /// The compiler fills in the last three arguments at the place of the call. A helper that wraps
    /// this must pass its own caller's values on, or it will be listed as the origin itself.
    /// </summary>
    public TraceableRenderTexture(
        int width, int height, int depth, RenderTextureFormat format = RenderTextureFormat.Default,
        RenderTextureReadWrite readWrite = RenderTextureReadWrite.Default, [CallerMemberName] string owner = "", [CallerFilePath] string filePath = "",
        [CallerLineNumber] int line = 0)
        : this(new RenderTexture(width, height, depth, format, readWrite), false, true) => Trace(raw!, owner, filePath, line);

    TraceableRenderTexture(RenderTexture texture, bool isTemporary, bool isOwner) => (raw, _isTemporary, _isOwner) = (texture, isTemporary, isOwner);

    public RenderTexture? raw { get; private set; }

    public static TraceableRenderTexture GetTemporary(
        int width, int height, int depthBuffer = 0, RenderTextureFormat format = RenderTextureFormat.Default,
        RenderTextureReadWrite readWrite = RenderTextureReadWrite.Default, int antiAliasing = 1, [CallerMemberName] string owner = "",
        [CallerFilePath] string filePath = "", [CallerLineNumber] int line = 0)
    {
        RenderTexture texture = RenderTexture.GetTemporary(width, height, depthBuffer, format, readWrite, antiAliasing);
        // The engine can hand out a texture that was released earlier. If it stayed in the set,
        // Dispose could not add it again and would never release this new loan.
        s_handedBack.Remove(texture);
        Trace(texture, owner, filePath, line);
        return new TraceableRenderTexture(texture, true, true);
    }

    /// <summary>Wraps a texture of another owner, which is not released here.</summary>
    public static implicit operator TraceableRenderTexture(RenderTexture texture) => new(texture, false, false);
    /// <summary>
    /// The texture is passed on without its ownership, so the handle must be kept to dispose of it.
    /// </summary>
    public static implicit operator RenderTexture?(TraceableRenderTexture texture) => texture.raw;
    public static implicit operator bool(TraceableRenderTexture texture) => texture.raw != null;

    public string name
    {
        // An empty handle gives an empty name, and setting the name does nothing then.
        readonly get => raw != null ? raw.name : "";
        set
        {
            if (raw != null) raw.name = value ?? "";
        }
    }

    /// <summary>
    /// From here on most members need a texture: after Dispose raw is null and they throw, whereas
    /// Create and IsCreated give false.
    /// </summary>
    public readonly int width => raw!.width;
    public readonly int height => raw!.height;
    public readonly RenderBuffer colorBuffer => raw!.colorBuffer;
    public readonly RenderBuffer depthBuffer => raw!.depthBuffer;
    /// <summary>
    /// Setters can be readonly because they change the texture and not the handle, so other handles
    /// to the same texture see the change.
    /// </summary>
    public readonly TextureWrapMode wrapMode { get => raw!.wrapMode; set => raw!.wrapMode = value; }
    public readonly FilterMode filterMode { get => raw!.filterMode; set => raw!.filterMode = value; }
    public readonly HideFlags hideFlags { get => raw!.hideFlags; set => raw!.hideFlags = value; }
    public readonly bool isPowerOfTwo { get => raw!.isPowerOfTwo; set => raw!.isPowerOfTwo = value; }
    public readonly bool bindTextureMS { get => raw!.bindTextureMS; set => raw!.bindTextureMS = value; }
    public readonly bool enableRandomWrite { get => raw!.enableRandomWrite; set => raw!.enableRandomWrite = value; }

    // Properties that change how much memory the texture takes.
    public readonly RenderTextureFormat format { get => raw!.format; set => Resize(raw!, value, static (texture, value) => texture.format = value); }
    /// <summary>
    /// The value is handed through Resize so that the lambda can be static and captures nothing. On
    /// a wrapped texture that is not in the table, only the property is set.
    /// </summary>
    public readonly bool useMipMap { get => raw!.useMipMap; set => Resize(raw!, value, static (texture, value) => texture.useMipMap = value); }
    public readonly bool autoGenerateMips
    {
        get => raw!.autoGenerateMips;
        set => Resize(raw!, value, static (texture, value) => texture.autoGenerateMips = value);
    }
    public readonly int antiAliasing { get => raw!.antiAliasing; set => Resize(raw!, value, static (texture, value) => texture.antiAliasing = value); }

    public readonly bool Create() => raw != null && raw.Create();
    public readonly bool IsCreated() => raw != null && raw.IsCreated();
    public readonly void DiscardContents(bool discardColor = true, bool discardDepth = true) => raw!.DiscardContents(discardColor, discardDepth);

    /// <summary>Releases the texture or hands it back, once.</summary>
    public void Dispose()
    {
        RenderTexture? texture = raw;
        // Cleared first, so a second call on this handle does nothing. Copies of the struct keep
        // their own raw; for a temporary texture s_handedBack stops a second release through a
        // copy until it is borrowed again.
        raw = null;
        // A wrapped texture is left to its owner. One that is already destroyed needs no release,
        // and Scan removes its entry.
        if (texture == null || !_isOwner) return;
        // Scan only looks for destroyed textures, so a created one is taken out of the table here.
        // A temporary one keeps its entry and its charge, since it still exists after it was
        // handed back.
        if (!_isTemporary)
        {
            Forget(texture);
            texture.Release();
        }
        else if (s_handedBack.Add(texture)) RenderTexture.ReleaseTemporary(texture);
    }

    public static void Release(ref TraceableRenderTexture texture)
    {
        texture.Dispose();
        // Also resets the ownership flags, so the caller's variable is an empty handle afterwards.
        texture = default;
    }

    /// <summary>
    /// Handles are equal when they hold the same texture, whoever owns it, and two empty ones are
    /// equal too. GetHashCode follows the same rule with 0 for an empty handle.
    /// </summary>
    public static bool operator ==(TraceableRenderTexture a, TraceableRenderTexture b) => a.raw == b.raw;
    public static bool operator !=(TraceableRenderTexture a, TraceableRenderTexture b) => !(a == b);
    public readonly bool Equals(TraceableRenderTexture other) => this == other;
    public override readonly bool Equals(object? other) => other is TraceableRenderTexture texture && this == texture;
    /// <summary>
    /// The hash changes with Dispose, so a handle that serves as a key must not be disposed of in
    /// place.
    /// </summary>
    public override readonly int GetHashCode() => raw != null ? raw.GetHashCode() : 0;

    // The list of all textures and their memory.

    /// <param name="id">Under which the memory is charged; 0 when it is not.</param>
    readonly record struct Record(ulong id, int frame, string owner, string filePath, int line);

    /// <summary>
    /// Read by Charge only. A texture that is resized while this is off loses its charge and gets
    /// id 0, and later resizes do not bring it back.
    /// </summary>
    public static bool memoryTracingEnabled
    {
        get => s_memoryTracingEnabled;
        set
        {
            if (s_memoryTracingEnabled != value) ULogFile.Shared.instance.Log("TraceableRenderTexture.memoryTracingEnabled: {0}", value);
            s_memoryTracingEnabled = value;
        }
    }

    /// <summary>Textures are only traced once a frame callback can look for those that have gone.</summary>
    public static bool enabled => s_isScanning = s_isScanning || EngineUtils.RegisterGlobalLateUpdate(Scan, int.MaxValue);

    /// <summary>A line for each texture: its memory, and where it was created.</summary>
    public static IEnumerable<string> Describe() => s_traced.Where(static entry => entry.Key != null).Select(static entry =>
        $"{entry.Key.name} ({entry.Key.width} x {entry.Key.height}) = {StringUtils.FormatMemorySize(EstimateSize(entry.Key))}, "
        + $"by {entry.Value.owner} ({Path.GetFileName(entry.Value.filePath)}:{entry.Value.line}) in frame {entry.Value.frame}");

    /// <summary>Records a texture. The first place that took it counts as its origin.</summary>
    static void Trace(RenderTexture texture, string owner, string filePath, int line)
    {
        // Reading enabled also tries to register Scan. As long as that fails the texture goes
        // unrecorded, and the next call tries again.
        if (!enabled) return;
        // Borrowed by A in frame 10 and again by B in frame 50, a texture is listed with A and
        // frame 50, and is charged once.
        s_traced[texture] = s_traced.TryGetValue(texture, out Record known)
            ? known with { frame = Time.frameCount }
            : new Record(Charge(texture), Time.frameCount, owner, filePath, line);
    }

    static void Forget(RenderTexture texture)
    {
        if (s_traced.Remove(texture, out Record record)) Discharge(record.id);
    }

    static void Resize<T>(RenderTexture texture, T value, Action<RenderTexture, T> change)
    {
        change(texture, value);
        if (!s_traced.TryGetValue(texture, out Record record) || record.id == 0) return;
        // Discharge has to come between the change and Charge: the new charge uses the same id,
        // and AddRef must find no record under it to take the new size.
        Discharge(record.id);
        s_traced[texture] = record with { id = Charge(texture) };
    }

    static void Scan()
    {
        // Runs on each late update but looks only at every fourth, so a destroyed texture can stay
        // charged for a few frames.
        if (++s_frames % ScanInterval != 0) return;
        foreach (RenderTexture texture in s_traced.Keys)
        {
            if (texture != null) continue;
            // The destroyed texture is still a valid key although it equals null. It leaves both
            // tables, so that neither holds on to it.
            Forget(texture!);
            s_handedBack.Remove(texture!);
        }
    }

    static ulong Charge(RenderTexture texture)
    {
        // Without a manager, or with memory tracing off, the texture is still recorded, but under
        // id 0.
        if (!s_memoryTracingEnabled || !AssetMemoryRecordsManager.valid) return 0;
        // Other records have small numbers.
        ulong id = 1UL << 32 | (uint)texture.instanceId;
        // The cast to uint keeps the id apart for negative instance ids too: 5 gives 4294967301
        // and -2 gives 8589934590. A count other than 1 means that the id was in use already.
        UDebug.Ensure(AssetMemoryRecordsManager.sharedInstance!.AddRef(id, texture, AssetType.Texture, EstimateSize(texture)) == 1,
            "The render texture was charged before.");
        return id;
    }

    static void Discharge(ulong id)
    {
        // The manager may be gone before the textures are, and there are no totals left to correct
        // then.
        if (id != 0 && AssetMemoryRecordsManager.valid) AssetMemoryRecordsManager.sharedInstance!.DecRef(id);
    }

    /// <summary>Bytes of all levels and of the depth buffer.</summary>
    internal static long EstimateSize(RenderTexture texture)
    {
        int depthBytes = texture.format == RenderTextureFormat.Depth ? 0 : texture.depth switch { 24 or 32 => 4, 16 => 2, _ => 0 };
        long total = 0;
        // A 4 x 4 texture at 32 bits with a 24-bit depth buffer and mipmaps takes 128 bytes, then
        // 32 for 2 x 2 and 8 for 1 x 1, so 168 in all.
        for (int width = texture.width, height = texture.height; ; width /= 2, height /= 2)
        {
            // The cast to long comes before the product, so large sizes do not overflow. 1920 x
            // 1080 with 4 samples has 8294400 pixels, or 66355200 bytes at 64 bits without depth.
            long pixels = (long)width * height * Math.Max(1, texture.antiAliasing);
            total += pixels * BitsPerPixel(texture.format) / 8 + pixels * depthBytes;
            // Tested after the level was added, so the base level always counts, and the chain
            // ends as soon as one side is down to 1.
            if (!texture.useMipMap || !texture.autoGenerateMips || !BitOperations.IsPow2(width) || !BitOperations.IsPow2(height) || width < 2 || height < 2)
                return total;
        }
    }

    /// <summary>
    /// Bits and not bytes, since 30 is no whole number of bytes; EstimateSize divides by 8 only
    /// after multiplying by the pixels of a level, so at most a fraction of a byte is lost per
    /// level.
    /// </summary>
    static int BitsPerPixel(RenderTextureFormat format) => format switch
    {
        RenderTextureFormat.R8 => 8,
        RenderTextureFormat.RGB565 or RenderTextureFormat.ARGB4444 or RenderTextureFormat.ARGB1555 or RenderTextureFormat.RHalf or RenderTextureFormat.RG16
            or RenderTextureFormat.R16 => 16,
        RenderTextureFormat.Depth or RenderTextureFormat.Shadowmap => 24,
        RenderTextureFormat.BGR101010_XR => 30,
        RenderTextureFormat.BGRA10101010_XR => 40,
        RenderTextureFormat.ARGBHalf or RenderTextureFormat.DefaultHDR or RenderTextureFormat.ARGB64 or RenderTextureFormat.RGFloat or RenderTextureFormat.RGInt
            or RenderTextureFormat.RGBAUShort => 64,
        RenderTextureFormat.ARGBFloat or RenderTextureFormat.ARGBInt => 128,
        _ => 32,
    };
}
