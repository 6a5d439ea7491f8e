using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>One half of a render texture: its colours or its depths.</summary>
public readonly record struct RenderBuffer(RenderTexture Texture, bool IsDepth);

/// <summary>A texture that cameras and copies draw into. The device side is made at the first use and anew when a setting changed.</summary>
public sealed class RenderTexture : Texture
{
    const int FramesKept = 15;
    const string TemporaryName = "temporary";

    static RenderTexture? s_active;
    /// <summary>What was lent and given back, and when.</summary>
    static readonly List<(RenderTexture Texture, int Frame)> s_free = [];
    static Vector2Int s_window;

    TargetShape _shape;
    DeviceMemory? _target;
    int _texture;
    bool _unresolved;

    public RenderTexture(
        int width, int height, int depth,
        RenderTextureFormat format = RenderTextureFormat.Default, RenderTextureReadWrite readWrite = RenderTextureReadWrite.Default)
    {
        (base.width, base.height, this.depth, this.format, this.readWrite) = (width, height, depth, format, readWrite);
        wrapMode = TextureWrapMode.Clamp;
        isReadable = false;
    }

    /// <summary>The target of copies and clears; null is the window.</summary>
    public static RenderTexture? active
    {
        get => s_active ? s_active : null;
        set => s_active = value;
    }

    /// <summary>Bits of the depth buffer: 0, 16 or 24.</summary>
    public int depth { get; set; }
    public RenderTextureFormat format { get; set; }
    public RenderTextureReadWrite readWrite { get; }
    public int antiAliasing { get; set; } = 1;
    public bool useMipMap { get; set; }
    public bool autoGenerateMips { get; set; } = true;
    /// <summary>Kept without effect.</summary>
    public bool enableRandomWrite { get; set; }
    /// <summary>Kept without effect: shaders always see the joined samples.</summary>
    public bool bindTextureMS { get; set; }
    public bool isPowerOfTwo { get; set; }
    public RenderBuffer colorBuffer => new(this, false);
    public RenderBuffer depthBuffer => new(this, true);

    /// <summary>False when the device cannot make it; the log says why.</summary>
    public bool Create()
    {
        if (IsDestroyed) return false;
        try
        {
            RequireTarget();
            return true;
        }
        catch (Exception failure) when (failure is NotSupportedException or InvalidOperationException)
        {
            Debug.LogError(failure.Message);
            return false;
        }
    }

    public bool IsCreated() => _target != null;

    /// <summary>Frees the device memory; the object stays and is made anew when used.</summary>
    public void Release()
    {
        _target?.Dispose();
        _target = null;
    }

    /// <summary>The contents may be lost: the next picture overwrites them all.</summary>
    public void DiscardContents(bool color = true, bool depth = true) { }

    /// <summary>The device's target, for drawing into.</summary>
    internal int RequireTarget()
    {
        int levels = useMipMap && autoGenerateMips ? TextureLayout.LevelCount(width, height) : 1;
        var shape = new TargetShape(width, height, format, depth, Math.Max(1, antiAliasing), levels);
        if (_target != null && shape == _shape) return _target.Id;
        if (width < 1 || height < 1) throw new InvalidOperationException($"Render texture '{name}' cannot have {width} x {height} pixels");
        Release();
        _target = new DeviceMemory(DeviceObject.Target, Graphics.Device.CreateTarget(shape, out _texture));
        (_shape, mipmapCount, _samplingChanged) = (shape, levels, true);
        return _target.Id;
    }

    /// <summary>Something was drawn: samples and smaller levels are made when the texture is next read.</summary>
    internal void MarkDrawn() => _unresolved = true;

    private protected override int Require()
    {
        int target = RequireTarget();
        if (_unresolved) Graphics.Device.ResolveTarget(target);
        _unresolved = false;
        return _texture;
    }

    internal override void FreeResources() => Release();

    /// <summary>Lends a texture of the pool; an object handed back before may come again.</summary>
    public static RenderTexture GetTemporary(int width, int height, int depth = 0, RenderTextureFormat format = RenderTextureFormat.Default,
        RenderTextureReadWrite readWrite = RenderTextureReadWrite.Default, int antiAliasing = 1)
    {
        var wanted = (width, height, depth, format, readWrite, antiAliasing);
        for (int i = s_free.Count - 1; i >= 0; i--)
        {
            var free = s_free[i].Texture;
            if (free == null) s_free.RemoveAt(i);
            else if ((free.width, free.height, free.depth, free.format, free.readWrite, free.antiAliasing) == wanted)
            {
                s_free.RemoveAt(i);
                free.ForgetBorrower();
                return free;
            }
        }
        return new RenderTexture(width, height, depth, format, readWrite) { name = TemporaryName, antiAliasing = antiAliasing };
    }

    /// <summary>Sets everything as in a new texture. Setting an unchanged value again would cost a call of the device.</summary>
    void ForgetBorrower()
    {
        if (filterMode != FilterMode.Bilinear) filterMode = FilterMode.Bilinear;
        if (wrapMode != TextureWrapMode.Clamp) wrapMode = TextureWrapMode.Clamp;
        if (anisoLevel != 1) anisoLevel = 1;
        (name, useMipMap, autoGenerateMips) = (TemporaryName, false, true);
        enableRandomWrite = bindTextureMS = isPowerOfTwo = false;
    }

    public static void ReleaseTemporary(RenderTexture? texture)
    {
        if (texture == null) return;
        foreach (var entry in s_free)
            if (ReferenceEquals(entry.Texture, texture)) return;
        s_free.Add((texture, Time.frameCount));
    }

    /// <summary>
    /// Destroys what nobody has borrowed for some frames. When the window has got another size that is everything: while its edge is dragged, the pictures of
    /// all these frames would fill the card's memory.
    /// </summary>
    internal static void TrimPool()
    {
        int kept = s_window == Graphics.Device.WindowSize ? FramesKept : 0;
        s_window = Graphics.Device.WindowSize;
        for (int i = s_free.Count - 1; i >= 0; i--)
        {
            if (Time.frameCount - s_free[i].Frame < kept) continue;
            s_free[i].Texture.MarkDestroyed();
            s_free.RemoveAt(i);
        }
    }
}
