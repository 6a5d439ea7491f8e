using System;
using System.Buffers.Binary;

namespace Content;

/// <summary>Knows sound pictures that the decoder does not understand, and how to save them so that it does.</summary>
static class PictureKind
{
    const int Rgb = 3;

    /// <summary>What a refused file is; null when it is none of these, so that it must be damaged.</summary>
    internal static string? Describe(ReadOnlySpan<byte> file)
    {
        if (file.StartsWith("8BPS"u8) && file.Length > 26) return DescribeLayered(file);
        if (file.StartsWith("BM"u8) && file.Length > 34) return file[30] is 0 or 3 ? null : "it is a compressed BMP; save it without compression, or as .png";
        string? kind = file.StartsWith("RIFF"u8) && file.Length > 12 && file[8..].StartsWith("WEBP"u8) ? "a WebP picture"
            : file.StartsWith("II*\0"u8) || file.StartsWith("MM\0*"u8) ? "a TIFF"
            : file.Length > 12 && file[4..].StartsWith("ftyp"u8) ? "a HEIC or AVIF picture"
            : file.StartsWith("DDS "u8) ? "a DDS"
            : file.StartsWith("<svg"u8) || file.StartsWith("<?xml"u8) ? "a drawing in SVG"
            : null;
        return kind == null ? null : $"it is {kind}, whatever its name says; save it as .png";
    }

    /// <summary>Of PSD files, only those with red, green and blue in 8 bits can be read for sure.</summary>
    static string? DescribeLayered(ReadOnlySpan<byte> file)
    {
        int version = BinaryPrimitives.ReadUInt16BigEndian(file[4..]), bits = BinaryPrimitives.ReadUInt16BigEndian(file[22..]);
        int colors = BinaryPrimitives.ReadUInt16BigEndian(file[24..]);
        string? kind = version != 1 ? "it is a PSD for very large pictures"
            : colors != Rgb ? $"it is a PSD in {NameOf(colors)}"
            : bits != 8 ? $"it is a PSD with {bits} bits for each colour"
            : null;
        return kind == null ? null : $"{kind}; save it in RGB with 8 bits, or as .png";
    }

    static string NameOf(int colors) => colors switch
    {
        0 => "black and white",
        1 => "greyscale",
        2 => "indexed colours",
        4 => "CMYK",
        9 => "Lab colours",
        _ => "other colours than RGB",
    };
}
