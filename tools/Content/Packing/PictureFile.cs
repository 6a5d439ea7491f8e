using System;
using System.Buffers.Binary;
using System.IO;
using System.Runtime.InteropServices;
using Engine;
using StbImageSharp;

namespace Content;

/// <summary>Decodes picture files. The decoder fills up what is missing in them, so it is watched: a damaged picture is refused.</summary>
static class PictureFile
{
    const float LargestHalf = 65504;

    internal static PackedImage Decode(byte[] file)
    {
        if (file.AsSpan().StartsWith("BM"u8)) file = WithoutGap(file);
        var result = Decode(file, stream => ImageResult.FromStream(stream, ColorComponents.RedGreenBlueAlpha));
        var (width, height, pixels) = (result.Width, result.Height, result.Data);
        if (IsJpg(file)) (width, height, pixels) = PhotoTurn.Apply(file, width, height, pixels);
        return new PackedImage(width, height, TextureFormat.RGBA32, FromBottom(pixels, height));
    }

    internal static PackedImage DecodeHdr(byte[] file)
    {
        var result = Decode(file, stream => ImageResultFloat.FromStream(stream, ColorComponents.RedGreenBlueAlpha));
        // The sun in such a picture can be brighter than the format can say. An endless colour would spread with each blur.
        var halves = Array.ConvertAll(result.Data, static number => (Half)Math.Min(number, LargestHalf));
        return new PackedImage(result.Width, result.Height, TextureFormat.RGBAHalf, FromBottom(MemoryMarshal.AsBytes<Half>(halves), result.Height));
    }

    /// <summary>Reports a failure without the decoder's own reason: it keeps one for all threads, which may be that of another picture.</summary>
    static T Decode<T>(byte[] file, Func<Stream, T> decode)
    {
        if (file is [0x89, (byte)'P', (byte)'N', (byte)'G', ..]) CheckPng(file);
        using var stream = new WatchedFile(file);
        T picture;
        try
        {
            picture = decode(stream);
        }
        catch (Exception failure)
        {
            throw new InvalidDataException(PictureKind.Describe(file) ?? "it is cut off, damaged or of another kind than its name says", failure);
        }
        // What the decoder does not understand in the middle of a JPG ends the picture for it.
        bool isWhole = file.AsSpan(0, (int)stream.Position) is [.., 0xFF, 0xD9];
        return !IsJpg(file) || isWhole ? picture : throw new InvalidDataException("it is cut off or damaged");
    }

    static bool IsJpg(byte[] file) => file is [0xFF, 0xD8, ..];

    /// <summary>Such a file is a list of chunks: a length, a name, the content, and a check sum of both.</summary>
    static void CheckPng(ReadOnlySpan<byte> file)
    {
        const int Signature = 8, Length = 4, Name = 4, Frame = 12;
        for (ReadOnlySpan<byte> rest = file[Math.Min(Signature, file.Length)..]; ;)
        {
            uint length = rest.Length < Frame ? uint.MaxValue : BinaryPrimitives.ReadUInt32BigEndian(rest);
            if (length > rest.Length - Frame) throw new InvalidDataException("it is cut off");
            ReadOnlySpan<byte> chunk = rest.Slice(Length, Name + (int)length);
            rest = rest[(Length + chunk.Length)..];
            if (Crc32.Compute(chunk) != BinaryPrimitives.ReadUInt32BigEndian(rest)) throw new InvalidDataException("it is damaged: a check sum in it is wrong");
            if (chunk.StartsWith("IEND"u8)) return;
            rest = rest[4..];
        }
    }

    /// <summary>A BMP whose pixels begin right behind its head and colours. The decoder leaves out the room between them twice.</summary>
    static byte[] WithoutGap(byte[] file)
    {
        const int FileHead = 14, OldHead = 12, PlainHead = 40, Masks = 12;
        if (file.Length < FileHead + PlainHead) return file;
        int Number(int at) => BinaryPrimitives.ReadInt32LittleEndian(file.AsSpan(at));
        int pixels = Number(10), head = Number(FileHead), bits = BinaryPrimitives.ReadUInt16LittleEndian(file.AsSpan(head == OldHead ? 24 : 28));
        int used = head == OldHead ? 0 : Number(46), colors = bits > 8 ? 0 : used == 0 ? 1 << bits : used;
        long end = FileHead + (long)head + (head == PlainHead && Number(30) == 3 ? Masks : 0) + (long)colors * (head == OldHead ? 3 : 4);
        if (head < OldHead || colors < 0 || end >= pixels || pixels > file.Length) return file;
        byte[] joined = [.. file.AsSpan(0, (int)end), .. file.AsSpan(pixels)];
        BinaryPrimitives.WriteInt32LittleEndian(joined.AsSpan(10), (int)end);
        return joined;
    }

    static byte[] FromBottom(ReadOnlySpan<byte> pixels, int height)
    {
        var turned = new byte[pixels.Length];
        int row = pixels.Length / height;
        for (int y = 0; y < height; y++) pixels.Slice(y * row, row).CopyTo(turned.AsSpan((height - 1 - y) * row));
        return turned;
    }

    /// <summary>The decoder takes what it wants to read behind the end for zeros, and can look for something else there for ever.</summary>
    sealed class WatchedFile(byte[] file) : MemoryStream(file)
    {
        public override int ReadByte() => base.ReadByte() is >= 0 and int read ? read : throw new EndOfStreamException();

        public override int Read(byte[] buffer, int offset, int count) =>
            base.Read(buffer, offset, count) == count ? count : throw new EndOfStreamException();
    }
}
