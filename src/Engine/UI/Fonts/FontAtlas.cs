using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>
/// The texture of a dynamic font. It has its full size from the start and glyphs never move in it: records that others keep stay true.
/// </summary>
sealed class FontAtlas
{
    const int Size = 2048, Border = 1;
    /// <summary>Rows that only characters of the usual size may take.</summary>
    const int Kept = 256;

    static readonly List<FontAtlas> s_changed = [];

    int _x = Border + 1, _y = Border, _rowHeight;
    bool _isChanged;
    Color32[] _pixels = [];

    internal Texture2D Texture { get; } = new(Size, Size, TextureFormat.Alpha8, mipmaps: false) { name = "Font" };

    /// <summary>False when there is no room left. Each glyph has an empty border, and so has the very first pixel.</summary>
    internal bool TryReserve(int width, int height, bool isUsual, out RectInt room)
    {
        room = default;
        if (width > Size - 2 * Border || height > Size - 2 * Border) return false;
        if (_x + width + Border > Size) (_x, _y, _rowHeight) = (Border, _y + _rowHeight + Border, 0);
        if (_y + height + Border > (isUsual ? Size : Size - Kept)) return false;
        room = new RectInt(_x, _y, width, height);
        _x += width + Border;
        _rowHeight = Math.Max(_rowHeight, height);
        return true;
    }

    /// <summary>Gives the room as shares of the texture.</summary>
    internal Rect Write(RectInt room, ReadOnlySpan<byte> rowsFromTop)
    {
        (int width, int height) = (room.width, room.height);
        if (_pixels.Length < width * height) _pixels = new Color32[width * height];
        for (int row = 0; row < height; row++)
        {
            for (int x = 0; x < width; x++) _pixels[(height - 1 - row) * width + x] = new Color32(255, 255, 255, rowsFromTop[row * width + x]);
        }
        Texture.SetPixels32(room.x, room.y, width, height, _pixels.AsSpan(0, width * height));
        if (!_isChanged) s_changed.Add(this);
        _isChanged = true;
        return new Rect((float)room.x / Size, (float)room.y / Size, (float)width / Size, (float)height / Size);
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
