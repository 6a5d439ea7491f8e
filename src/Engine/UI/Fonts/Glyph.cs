using System.Runtime.InteropServices;

namespace Engine;

/// <summary>One character of a font: where it lies in the font's texture, and where around the pen, in pixels with y up.</summary>
[StructLayout(LayoutKind.Sequential)]
public struct Glyph
{
    public int code;
    public Rect uv;
    public Rect vertex;
    public float advance;
    public int size;
    /// <summary>1 for a bold letter.</summary>
    public int style;
    /// <summary>Lies on its side in the texture. Fonts made here never do.</summary>
    [MarshalAs(UnmanagedType.Bool)] public bool flipped;

    public readonly int minX => (int)vertex.xMin;
    public readonly int maxX => (int)vertex.xMax;
    public readonly int minY => (int)vertex.yMin;
    public readonly int maxY => (int)vertex.yMax;
    public readonly Vector2 uvBottomLeft => new(uv.xMin, uv.yMin);
    public readonly Vector2 uvBottomRight => new(uv.xMax, uv.yMin);
    public readonly Vector2 uvTopLeft => new(uv.xMin, uv.yMax);
    public readonly Vector2 uvTopRight => new(uv.xMax, uv.yMax);
}
