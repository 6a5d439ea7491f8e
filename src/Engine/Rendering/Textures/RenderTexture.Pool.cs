/*
 * Lends render textures for short use and takes them back. ReleaseTemporary stores a texture with
 * the current frame, GetTemporary hands out a stored one with equal settings or makes a new one,
 * and TrimPool destroys those left too long.
 */
using System.Collections.Generic;

namespace Engine;

public sealed partial class RenderTexture
{
    const int FramesKept = 15;

    static readonly List<(RenderTexture Texture, int Frame)> s_free = [];

    /// <summary>Lends a texture of the pool; an object handed back before may come again.</summary>
    public static RenderTexture GetTemporary(int width, int height, int depth = 0, RenderTextureFormat format = RenderTextureFormat.Default,
        RenderTextureReadWrite readWrite = RenderTextureReadWrite.Default, int antiAliasing = 1)
    {
        // Running backwards lets RemoveAt drop an entry without skipping another, and tries the
        // latest returned first.
        for (int i = s_free.Count - 1; i >= 0; i--)
        {
            var free = s_free[i].Texture;
            if (free == null) s_free.RemoveAt(i);
            else if (free.width == width && free.height == height && free.depth == depth && free.format == format && free.readWrite == readWrite && free.antiAliasing == antiAliasing)
            {
                // A lent texture must leave the list, or a second borrower could get it too.
                s_free.RemoveAt(i);
                return free;
            }
        }
        return new RenderTexture(width, height, depth, format, readWrite) { name = "temporary", antiAliasing = antiAliasing };
    }

    public static void ReleaseTemporary(RenderTexture? texture)
    {
        if (texture == null) return;
        // A second release of the same texture is ignored, as two entries would lend it twice.
        foreach (var entry in s_free)
            if (ReferenceEquals(entry.Texture, texture)) return;
        s_free.Add((texture, Time.frameCount));
    }

    /// <summary>Destroys what nobody has borrowed for some frames.</summary>
    internal static void TrimPool()
    {
        for (int i = s_free.Count - 1; i >= 0; i--)
        {
            // A texture returned in frame 100 survives through frame 114 and goes from 115 on.
            if (Time.frameCount - s_free[i].Frame < FramesKept) continue;
            s_free[i].Texture.MarkDestroyed();
            s_free.RemoveAt(i);
        }
    }
}
