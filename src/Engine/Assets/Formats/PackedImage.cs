/*
 * Packs a picture with its import settings and sprites into a byte array, and reads it back. Write
 * and Read share one fixed order of fields: size, format, settings, sprite count, sprites, pixels.
 * The pixels come last and have no length of their own, so Read takes all that remains and checks
 * it against the size that the head calls for. PackedSprite writes and reads its own part of the
 * run.
 */
using System;
using System.Collections.Generic;
using System.IO;

namespace Engine;

/// <summary>A picture as the content tool packs it: settings, sprites, then the pixels of all levels from the bottom row on.</summary>
sealed record PackedImage(int Width, int Height, TextureFormat Format, ReadOnlyMemory<byte> Pixels)
{
    internal bool Mipmaps { get; init; }
    internal bool Readable { get; init; }
    internal TextureWrapMode Wrap { get; init; }
    internal FilterMode Filter { get; init; } = FilterMode.Bilinear;
    internal int Anisotropy { get; init; } = 1;
    internal PackedSprite[] Sprites { get; init; } = [];

    internal byte[] Write()
    {
        // The extra 256 bytes are only a first guess for head and sprites; the stream grows when
        // they need more.
        var stream = new MemoryStream(Pixels.Length + 256);
        var writer = new BinaryWriter(stream);
        writer.Write(Width);
        writer.Write(Height);
        writer.Write((int)Format);
        writer.Write(Mipmaps);
        writer.Write(Readable);
        writer.Write((byte)Wrap);
        writer.Write((byte)Filter);
        // One byte is kept, so only values from 0 to 255 come back unchanged.
        writer.Write((byte)Anisotropy);
        writer.Write(Sprites.Length);
        foreach (var sprite in Sprites) sprite.Write(writer);
        writer.Write(Pixels.Span);
        return stream.ToArray();
    }

    internal static PackedImage Read(byte[] data)
    {
        var stream = new MemoryStream(data);
        var reader = new BinaryReader(stream);
        // C# evaluates arguments and initializers from left to right and top to bottom, so their
        // order here is the order in the data. Moving a line would read the wrong bytes.
        var image = new PackedImage(reader.ReadInt32(), reader.ReadInt32(), (TextureFormat)reader.ReadInt32(), default)
        {
            Mipmaps = reader.ReadBoolean(),
            Readable = reader.ReadBoolean(),
            Wrap = (TextureWrapMode)reader.ReadByte(),
            Filter = (FilterMode)reader.ReadByte(),
            Anisotropy = reader.ReadByte(),
        };
        var sprites = new List<PackedSprite>();
        // The list grows with each sprite actually read, so too high a count runs into the end of
        // the stream instead of reserving room for it.
        for (int left = reader.ReadInt32(); left > 0; left--) sprites.Add(PackedSprite.Read(reader));
        // A view into the array, not a copy: the array must not be changed while the image is in
        // use, and stays in memory as long.
        image = image with { Sprites = [.. sprites], Pixels = data.AsMemory((int)stream.Position) };

        // Looked at here, before anything makes room for a size that a damaged head states.
        int size = TextureLayout.SizeOfLevels(image.Format, image.Width, image.Height, image.Mipmaps ? TextureLayout.LevelCount(image.Width, image.Height) : 1);
        // Too many bytes fail as well as too few: 4 x 4 pixels of four bytes in a single level
        // must leave exactly 64.
        if (size != image.Pixels.Length) throw new InvalidDataException($"{image.Width} x {image.Height} pixels take {size} bytes, not {image.Pixels.Length}");
        return image;
    }
}

/// <param name="Rect">In pixels from the bottom left.</param>
/// <param name="Border">Left, bottom, right, top.</param>
readonly record struct PackedSprite(string Name, Rect Rect, Vector2 Pivot, Vector4 Border, float PixelsPerUnit)
{
    internal void Write(BinaryWriter writer)
    {
        writer.Write(Name);
        // Eleven floats, 44 bytes after the name, in the order in which Read calls Next.
        ReadOnlySpan<float> numbers = [Rect.x, Rect.y, Rect.width, Rect.height, Pivot.x, Pivot.y, Border.x, Border.y, Border.z, Border.w, PixelsPerUnit];
        foreach (float number in numbers) writer.Write(number);
    }

    internal static PackedSprite Read(BinaryReader reader)
    {
        string name = reader.ReadString();
        float Next() => reader.ReadSingle();
        return new PackedSprite(name, new(Next(), Next(), Next(), Next()), new(Next(), Next()), new(Next(), Next(), Next(), Next()), Next());
    }
}
