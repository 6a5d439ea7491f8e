using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>
/// The texture of a dynamic font. It has its full size from the start and glyphs never move in it: records that others keep stay true.
/// </summary>
sealed class FontAtlas
{
    const int Size = 2048, Border = 1;

    static readonly List<FontAtlas> s_changed = [];

    int _x = Border + 1, _y = Border, _rowHeight;
    bool _isChanged;
    Color32[] _pixels = [];

    internal Texture2D Texture { get; } = new(Size, Size, TextureFormat.Alpha8, mipmaps: false) { name = "Font", hideFlags = HideFlags.DontUnloadUnusedAsset };

    /// <summary>False when the texture is full. Each glyph has an empty border, and so has the very first pixel.</summary>
    internal bool Add(int width, int height, ReadOnlySpan<byte> rowsFromTop, out Rect uv)
    {
        uv = default;
        if (_x + width + Border > Size) (_x, _y, _rowHeight) = (Border, _y + _rowHeight + Border, 0);
        if (_y + height + Border > Size || width + 2 * Border > Size) return false;
        if (_pixels.Length < width * height) _pixels = new Color32[width * height];
        for (int row = 0; row < height; row++)
        {
            for (int x = 0; x < width; x++) _pixels[(height - 1 - row) * width + x] = new Color32(255, 255, 255, rowsFromTop[row * width + x]);
        }
        Texture.SetPixels32(_x, _y, width, height, _pixels.AsSpan(0, width * height));
        uv = new Rect((float)_x / Size, (float)_y / Size, (float)width / Size, (float)height / Size);
        _x += width + Border;
        _rowHeight = Math.Max(_rowHeight, height);
        if (!_isChanged) s_changed.Add(this);
        _isChanged = true;
        return true;
    }

    /// <summary>Sends new glyphs to the device, once per frame.</summary>
    internal static void UploadAll()
    {
        foreach (FontAtlas atlas in s_changed)
        {
            atlas.Texture.Apply(mipmaps: false);
            atlas._isChanged = false;
        }
        s_changed.Clear();
    }
}
