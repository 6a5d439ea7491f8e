using System;
using System.Runtime.CompilerServices;
using Engine;

namespace Morvek.Gfx;

/// <summary>
/// A render texture whose memory counts among that of the assets, and of which is known who made it. One that was borrowed counts until the engine has
/// really let go of it. Main thread.
/// </summary>
public partial struct TraceableRenderTexture : IDisposable, IEquatable<TraceableRenderTexture>
{
    readonly bool _isTemporary, _isOwner;

    public TraceableRenderTexture(
        int width, int height, int depth, RenderTextureFormat format = RenderTextureFormat.Default, RenderTextureReadWrite readWrite = RenderTextureReadWrite.Default,
        [CallerMemberName] string owner = "", [CallerFilePath] string filePath = "", [CallerLineNumber] int line = 0)
        : this(new RenderTexture(width, height, depth, format, readWrite), false, true) => Trace(raw!, owner, filePath, line);

    TraceableRenderTexture(RenderTexture texture, bool isTemporary, bool isOwner) => (raw, _isTemporary, _isOwner) = (texture, isTemporary, isOwner);

    public RenderTexture? raw { get; private set; }

    public static TraceableRenderTexture GetTemporary(
        int width, int height, int depthBuffer = 0, RenderTextureFormat format = RenderTextureFormat.Default, RenderTextureReadWrite readWrite = RenderTextureReadWrite.Default,
        int antiAliasing = 1, [CallerMemberName] string owner = "", [CallerFilePath] string filePath = "", [CallerLineNumber] int line = 0)
    {
        RenderTexture texture = RenderTexture.GetTemporary(width, height, depthBuffer, format, readWrite, antiAliasing);
        s_handedBack.Remove(texture);
        Trace(texture, owner, filePath, line);
        return new TraceableRenderTexture(texture, true, true);
    }

    /// <summary>Somebody else's texture, which is not released here.</summary>
    public static implicit operator TraceableRenderTexture(RenderTexture texture) => new(texture, false, false);
    public static implicit operator RenderTexture?(TraceableRenderTexture texture) => texture.raw;
    public static implicit operator bool(TraceableRenderTexture texture) => texture.raw != null;

    public string name
    {
        readonly get => raw != null ? raw.name : "";
        set
        {
            if (raw != null) raw.name = value ?? "";
        }
    }

    public readonly int width => raw!.width;
    public readonly int height => raw!.height;
    public readonly RenderBuffer colorBuffer => raw!.colorBuffer;
    public readonly RenderBuffer depthBuffer => raw!.depthBuffer;
    public readonly TextureWrapMode wrapMode { get => raw!.wrapMode; set => raw!.wrapMode = value; }
    public readonly FilterMode filterMode { get => raw!.filterMode; set => raw!.filterMode = value; }
    public readonly HideFlags hideFlags { get => raw!.hideFlags; set => raw!.hideFlags = value; }
    public readonly bool isPowerOfTwo { get => raw!.isPowerOfTwo; set => raw!.isPowerOfTwo = value; }
    public readonly bool bindTextureMS { get => raw!.bindTextureMS; set => raw!.bindTextureMS = value; }
    public readonly bool enableRandomWrite { get => raw!.enableRandomWrite; set => raw!.enableRandomWrite = value; }

    // These change what the texture takes.
    public readonly RenderTextureFormat format { get => raw!.format; set => Resize(raw!, value, static (texture, value) => texture.format = value); }
    public readonly bool useMipMap { get => raw!.useMipMap; set => Resize(raw!, value, static (texture, value) => texture.useMipMap = value); }
    public readonly bool autoGenerateMips { get => raw!.autoGenerateMips; set => Resize(raw!, value, static (texture, value) => texture.autoGenerateMips = value); }
    public readonly int antiAliasing { get => raw!.antiAliasing; set => Resize(raw!, value, static (texture, value) => texture.antiAliasing = value); }

    public readonly bool Create() => raw != null && raw.Create();
    public readonly bool IsCreated() => raw != null && raw.IsCreated();
    public readonly void DiscardContents(bool discardColor = true, bool discardDepth = true) => raw!.DiscardContents(discardColor, discardDepth);

    /// <summary>Releases the texture or hands it back, once.</summary>
    public void Dispose()
    {
        RenderTexture? texture = raw;
        raw = null;
        if (texture == null || !_isOwner) return;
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
        texture = default;
    }

    public static bool operator ==(TraceableRenderTexture a, TraceableRenderTexture b) => a.raw == b.raw;
    public static bool operator !=(TraceableRenderTexture a, TraceableRenderTexture b) => !(a == b);
    public readonly bool Equals(TraceableRenderTexture other) => this == other;
    public override readonly bool Equals(object? other) => other is TraceableRenderTexture texture && this == texture;
    public override readonly int GetHashCode() => raw != null ? raw.GetHashCode() : 0;
}
