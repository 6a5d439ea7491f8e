/*
 * Decodes a picture, or joins those of a folder into one, and adds what the sidecar says of
 * sampling and sprites. Pack calls Read, which decodes and hands the result to Describe; for an
 * atlas, Read has ReadMember open each picture, which comes back to Read. Then Pack refuses
 * sprites of the same name, makes the smaller levels if wanted and writes the image. Whatever the
 * helpers throw, Pack passes on as a fault of the source.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text.Json;
using Engine;

namespace Content;

/// <summary>
/// Pictures. Options: wrap, filter, aniso, mips, readable, and sprites: [{name, rect, pivot, border, pixelsPerUnit}] in pixels from the bottom left;
/// what a sprite leaves out is the whole picture under the name of the file. A sidecar without a picture may name a folder as "atlas": the picture is then
/// made of all those in it.
/// </summary>
sealed class ImagePacker : IAssetPacker
{
    static readonly Member[] s_sprite = Array.ConvertAll(["name text", "rect list", "pivot list", "border list", "pixelsPerUnit number"], Member.Parse);

    public IReadOnlyList<Member> Options { get; } =
        Array.ConvertAll(["atlas text", "wrap", "filter", "aniso whole number", "mips", "readable", "sprites list"], Member.Parse);

    public AssetData Pack(AssetSource source)
    {
        try
        {
            bool isHdr = source.Path.EndsWith(".hdr", StringComparison.OrdinalIgnoreCase);
            var image = Read(source, isHdr);
            // The names become the Parts of the asset, which must tell the sprites apart. Two
            // sprites without a name in one list also meet here, since both get the name of the
            // file.
            if (image.Sprites.GroupBy(static sprite => sprite.Name).FirstOrDefault(static same => same.Count() > 1) is { } twice)
                throw source.OptionFault(source.AtlasFolder != null ? "atlas" : "sprites", $"two sprites have the name '{twice.Key}'");
            // Mips are made unless switched off. The type must match the channels of the pixels:
            // Half for .hdr, bytes for the others.
            if (source.ReadFlag("mips", true)) image = image with { Mipmaps = true, Pixels = isHdr ? MipChain.Make<Half>(image) : MipChain.Make<byte>(image) };
            return new AssetData(nameof(Texture2D), image.Write(), [.. image.Sprites.Select(sprite => sprite.Name)]);
        }
        catch (Exception failure) when (failure is not ContentException)
        {
            throw source.Fault(1, $"the picture or its options cannot be read: {failure.Message}");
        }
    }

    static PackedImage Read(AssetSource source, bool isHdr)
    {
        if (source.AtlasFolder is not { } folder)
            return Describe(source, isHdr ? PictureFile.DecodeHdr(source.ReadBytes()) : PictureFile.Decode(source.ReadBytes()));
        AssetSource[] members = [.. source.OpenFolder(folder)];
        // This also ends the recursion: past this check ReadMember meets only sources without a
        // folder, which Read decodes directly.
        if (Array.Find(members, static member => member.AtlasFolder != null) is { } joined)
            throw source.OptionFault("atlas", $"'{joined.Path}' in that folder is made of pictures itself");
        PackedImage atlas = AtlasPicture.Join(source, [.. members.Select(ReadMember)]);
        // Describe sets Sprites from the sidecar's own list, so those of the joined picture are
        // put back afterwards.
        return Describe(source, atlas) with { Sprites = atlas.Sprites };
    }

    /// <summary>Reads one picture of an atlas. Without a list of sprites the whole picture is one.</summary>
    static PackedImage ReadMember(AssetSource source)
    {
        PackedImage image = Read(source, isHdr: false);
        if (image.Sprites.Length > 0) return image;
        string name = Path.GetFileNameWithoutExtension(source.Path);
        // These are the values that ReadSprite falls back on, so keep both in step. A picture of
        // 64 x 32 gives the rect 0, 0, 64, 32 with the pivot in the middle.
        return image with { Sprites = [new PackedSprite(name, new Rect(0, 0, image.Width, image.Height), new Vector2(0.5f, 0.5f), default, 100)] };
    }

    static PackedImage Describe(AssetSource source, PackedImage image)
    {
        var options = source.Options;
        var sprites = options.TryGetProperty("sprites", out var list)
            ? list.EnumerateArray().Select(sprite => ReadSprite(source, sprite, image)).ToArray() : [];
        return image with
        {
            Wrap = ReadChoice(source, "wrap", TextureWrapMode.Repeat),
            Filter = ReadChoice(source, "filter", FilterMode.Bilinear),
            Anisotropy = options.TryGetProperty("aniso", out var level) ? level.GetInt32() : 1,
            Readable = source.ReadFlag("readable", false),
            Sprites = sprites,
        };
    }

    static PackedSprite ReadSprite(AssetSource source, JsonElement sprite, PackedImage image)
    {
        // The pattern matches only when FindFault returns something, as null does not fit it.
        if (Member.FindFault(sprite, s_sprite) is var (_, fault)) throw source.OptionFault("sprites", fault);
        string name = sprite.TryGetProperty("name", out var text) ? text.GetString()! : Path.GetFileNameWithoutExtension(source.Path);
        float[] rect = ReadNumbers(sprite, "rect", 0, 0, image.Width, image.Height);
        // The rect is left, bottom, width, height: in a picture 64 wide, [32, 0, 40, 10] ends at
        // 72 and is refused, while an end at 64 is allowed.
        if (rect[0] < 0 || rect[1] < 0 || rect[0] + rect[2] > image.Width || rect[1] + rect[3] > image.Height)
            throw source.OptionFault("sprites", $"'{name}' reaches beyond the picture of {image.Width} x {image.Height}");
        float[] pivot = ReadNumbers(sprite, "pivot", 0.5f, 0.5f), border = ReadNumbers(sprite, "border", 0, 0, 0, 0);
        return new PackedSprite(name, new Rect(rect[0], rect[1], rect[2], rect[3]), new Vector2(pivot[0], pivot[1]),
            new Vector4(border[0], border[1], border[2], border[3]), ReadNumbers(sprite, "pixelsPerUnit", 100)[0]);
    }

    static float[] ReadNumbers(JsonElement element, string name, params float[] fallback)
    {
        // The fallback stands in only for a missing member, but its length also sets how many
        // numbers are wanted, so a pivot of one number is refused. A bare number counts as a list
        // of one, which pixelsPerUnit relies on.
        if (!element.TryGetProperty(name, out var value)) return fallback;
        float[] numbers = value.ValueKind == JsonValueKind.Array ? [.. value.EnumerateArray().Select(number => number.GetSingle())] : [value.GetSingle()];
        return numbers.Length == fallback.Length ? numbers : throw new FormatException($"\"{name}\" takes {fallback.Length} numbers");
    }

    static T ReadChoice<T>(AssetSource source, string option, T fallback) where T : struct, Enum
    {
        if (!source.Options.TryGetProperty(option, out JsonElement value)) return fallback;
        if (Enum.TryParse(value.ToString(), true, out T choice)) return choice;
        throw source.OptionFault(option, $"one of {string.Join(", ", Enum.GetNames<T>())}, not {value.GetRawText()}");
    }
}
