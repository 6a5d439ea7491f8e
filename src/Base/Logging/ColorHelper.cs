using System;
using Engine;

namespace Morvek.Base;

/// <summary>The rich-text tags of the <see cref="ColorIndex"/> palette, made once.</summary>
public static class ColorHelper
{
    public const string ClosingTag = "</color>";

    static readonly Color[] s_colors =
    [
        new(1, 1, 1, 1), new(0, 0, 0, 1), new(1, 1, 1, 1), new(0.5f, 0.5f, 0.5f, 1), new(1, 0, 0, 1), new(0, 1, 0, 1),
        new(0, 0, 1, 1), new(0, 1, 1, 1), new(1, 0, 1, 1), new(1, 235 / 255f, 4 / 255f, 1),
        DrawingColor.DarkBlue, DrawingColor.LightBlue, DrawingColor.Purple, DrawingColor.Silver, DrawingColor.Orange,
        DrawingColor.Brown, DrawingColor.Maroon, DrawingColor.DarkGreen, DrawingColor.Olive, DrawingColor.Clear,
    ];
    static readonly string[] s_hexColors = Array.ConvertAll(s_colors, EncodeColor32);
    static readonly string[] s_colorTags = Array.ConvertAll(s_hexColors, hex => $"<color=#{hex}>");

    /// <summary>The opening tag; <see cref="ClosingTag"/> ends the span.</summary>
    public static string GetColorHTML(ColorIndex index) => s_colorTags[(int)index];

    public static string EncodeColor32(Color c) => DecimalToHex32(ColorToInt(c));

    /// <summary>Red in the highest byte, alpha in the lowest.</summary>
    public static int ColorToInt(Color c) => Channel(c.r) << 24 | Channel(c.g) << 16 | Channel(c.b) << 8 | Channel(c.a);

    public static string DecimalToHex32(int num) => num.ToString("X8");

    static int Channel(float value) => (int)Math.Round((double)(value * 255));
}
