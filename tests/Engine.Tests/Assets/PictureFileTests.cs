/*
 * Gives small pictures held in memory to the decoders and checks what comes out: damaged files end
 * in an InvalidDataException, colors arrive as red, green, blue and alpha, and photos are turned
 * as their notes ask. PhotoTurn.Apply works on pixels that are already decoded and takes only the
 * turn from the file.
 */
using System;
using System.IO;
using System.Linq;
using System.Runtime.InteropServices;
using Content;

namespace Engine.Tests;

public class PictureFileTests
{
    static readonly byte[] s_png = Convert.FromBase64String("iVBORw0KGgoAAAANSUhEUgAAAAQAAAAECAIAAAAmkwkpAAAAIUlEQVR4nGOUlIyyY2BwYmCwY2BgYbBjgAMWBidkDpIMAE/tAhbWLiY9AAAAAElFTkSuQmCC"),
        s_jpg = Convert.FromBase64String(
            "/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDACgcHiMeGSgjISMtKygwPGRBPDc3PHtYXUlkkYCZlo+AjIqgtObDoKrarYqMyP/L2u71////m8H////6/+b9//j/wAALCAAQABAB"
            + "AREA/8QAFQABAQAAAAAAAAAAAAAAAAAABAP/xAAXEAADAQAAAAAAAAAAAAAAAAAAAgNh/9oACAEBAAA/AApHBCRwukcEJHD/2Q=="),
        s_bmp = Bitmap(0), s_tga = [0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 0, 2, 0, 24, 0, 1, 2, 3, 4, 5, 6];

    /// <summary>Two pixels, one above the other.</summary>
    static byte[] Bitmap(int gap) =>
    [
        .. "BM"u8, 0, 0, 0, 0, 0, 0, 0, 0, (byte)(54 + gap), 0, 0, 0, 40, 0, 0, 0, 1, 0, 0, 0, 2, 0, 0, 0, 1, 0, 24, 0, .. new byte[24], .. new byte[gap],
        1, 2, 3, 0, 4, 5, 6, 0,
    ];

    /// <summary>What is missing would be black, or grey.</summary>
    [Fact]
    public void A_picture_that_is_cut_off_is_refused_wherever_the_cut_is()
    {
        foreach (byte[] file in (byte[][])[s_png, s_jpg, s_bmp, s_tga])
        {
            // The whole file has to be readable first, or the refusals below would prove nothing
            // about the cut.
            PictureFile.Decode(file);
            // The last row of a bitmap is filled up to four bytes, which nobody reads.
            for (int length = 0; length < file.Length - (file == s_bmp ? 1 : 0); length++)
                Assert.Throws<InvalidDataException>(() => PictureFile.Decode(file[..length]));
        }
    }

    [Fact]
    public void A_png_with_a_single_changed_bit_is_refused()
    {
        for (int i = 0; i < s_png.Length; i++)
        {
            byte[] changed = [.. s_png];
            // One bit of one byte differs in each round, since the copy is made anew from the
            // intact file.
            changed[i] ^= 16;
            Assert.Throws<InvalidDataException>(() => PictureFile.Decode(changed));
        }
    }

    /// <summary>
    /// A bitmap stores blue, green, red, so 1, 2, 3 becomes 3, 2, 1 with 255 as alpha. The gap is
    /// added to a one-byte offset, here up to 54 + 100 = 154, so it can be 201 at most.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(7)]
    [InlineData(100)]
    public void A_bitmap_may_have_room_before_its_pixels(int gap) =>
        Assert.Equal([3, 2, 1, 255, 6, 5, 4, 255], PictureFile.Decode(Bitmap(gap)).Pixels.ToArray());

    /// <summary>The number says at which corner the first pixel is meant to be, and whether the first row is upright there.</summary>
    [Theory]
    [InlineData(1, "abcdef", 3)]
    [InlineData(2, "cbafed", 3)]
    [InlineData(3, "fedcba", 3)]
    [InlineData(4, "defabc", 3)]
    [InlineData(5, "adbecf", 2)]
    [InlineData(6, "daebfc", 2)]
    [InlineData(7, "fcebda", 2)]
    [InlineData(8, "cfbead", 2)]
    public void A_photo_stands_as_the_camera_was_held(byte turn, string expected, int expectedWidth)
    {
        byte[] notes = [.. "Exif\0\0MM\0*\0\0\0\u0008\0\u0001\u0001\u0012\0\u0003\0\0\0\u0001\0"u8, turn, 0, 0, 0, 0, 0, 0];
        // The length of a JPEG segment counts its own two bytes, hence 32 + 2 = 34.
        byte[] file = [0xFF, 0xD8, 0xFF, 0xE1, 0, (byte)(notes.Length + 2), .. notes];
        // Each letter fills all four bytes of a pixel, so the first byte is enough to read the
        // order back. Turn 6 makes the rows abc, def into da, eb, fc.
        var (width, height, pixels) = PhotoTurn.Apply(file, 3, 2, [.. "abcdef".SelectMany(static letter => Enumerable.Repeat((byte)letter, 4))]);
        Assert.Equal((expected, expectedWidth, 6 / expectedWidth), (string.Concat(pixels.Chunk(4).Select(static pixel => (char)pixel[0])), width, height));
        for (int length = 0; length < file.Length; length++) PhotoTurn.Apply(file.AsSpan(0, length), 3, 2, new byte[24]);
    }

    [Fact]
    public void The_brightest_pixels_stay_numbers()
    {
        // The exponent 145 scales by 2^(145 - 136) = 512: 255 gives 130560 and 128 gives 65536.
        // Both are beyond 65504, the largest Half, and must not become infinity.
        byte[] sun = [.. "#?RADIANCE\nFORMAT=32-bit_rle_rgbe\n\n-Y 1 +X 1\n"u8, 255, 128, 0, 145];
        Half[] color = MemoryMarshal.Cast<byte, Half>(PictureFile.DecodeHdr(sun).Pixels.Span).ToArray();
        Assert.Equal([65504, 65504, 0, 1], color.Select(static part => (float)part));
    }
}
