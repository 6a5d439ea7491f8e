/*
 * Packs a payload with the native library and loads it again, with and without a key and with a
 * picture in front. Loading answers null for whatever is damaged, cut, missing or opened with the
 * wrong key, and the tests hold that apart from an empty payload.
 */
using System;
using System.IO;
using System.Linq;
using System.Runtime.InteropServices;
using Morvek.NativeCore;

namespace Launcher.Tests.NativeCore;

public unsafe class PackedFileTests
{
    static readonly byte[] s_payload = [.. Enumerable.Range(0, 5000).Select(i => (byte)(i / 7))];

    [Theory]
    [InlineData("")]
    [InlineData("a key")]
    public void What_was_packed_comes_back_and_nothing_else(string key)
    {
        using var folder = new NativeFolder();
        string source = folder.Write("source", s_payload), packed = folder["packed"];
        Assert.Equal(0, BinaryLoader.BinFile_Create(source, "", packed, key));
        Assert.Equal(s_payload, BinaryLoader.BinFile_Load(packed, key));
        if (key.Length > 0) Assert.Null(BinaryLoader.BinFile_Load(packed, "another key"));

        byte[] whole = File.ReadAllBytes(packed);
        // Every thirteenth byte is tried in turn, from a fresh copy each time, so that a single
        // change must be noticed wherever it falls.
        for (int i = 0; i < whole.Length; i += 13)
        {
            byte[] damaged = [.. whole];
            damaged[i] ^= 0x41;
            Assert.Null(BinaryLoader.BinFile_Load(folder.Write("damaged", damaged), key));
        }
        Assert.Null(BinaryLoader.BinFile_Load(folder.Write("cut", whole[..(whole.Length / 2)]), key));
        Assert.Null(BinaryLoader.BinFile_Load(folder["missing"], key));
    }

    [Fact]
    public void An_empty_payload_is_not_a_failure()
    {
        using var folder = new NativeFolder();
        Assert.Equal(0, BinaryLoader.BinFile_Create(folder.Write("source", []), "", folder["packed"], ""));
        // An empty array and null mean different things here: the first is a success.
        Assert.Empty(BinaryLoader.BinFile_Load(folder["packed"], "")!);
    }

    /// <summary>3 x 2 pixels of three bytes: the packed file begins at 43 + 2 x (3 x 3 + 6) + 20.</summary>
    [Fact]
    public void A_picture_in_front_has_the_length_that_its_size_tells()
    {
        using var folder = new NativeFolder();
        // Width 3 and height 2 stand at bytes 12 and 14 of the header, 24 bits at byte 16; 18
        // bytes of pixels follow.
        string picture = folder.Write("cover.tga", [0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, 3, 0, 2, 0, 24, 0, .. new byte[18]]);
        Assert.Equal(0, BinaryLoader.BinFile_Create(folder.Write("source", s_payload), picture, folder["packed"], ""));

        Assert.Equal("PACKFILE"u8, File.ReadAllBytes(folder["packed"]).AsSpan(93, 8));
        int steps = 0;
        // The first call sets the size to 93 and answers 1, later ones answer -1. The comparison
        // is true every time and only lets the assignment stand in an expression.
        BinaryLoader.BinFileHeaderParser parser = (nint context, ref nint buffer, ref int size) => (size = 93) == 93 && steps++ == 0 ? 1 : -1;
        Assert.Equal(s_payload, BinaryLoader.BinFile_LoadEx(folder["packed"], "", Marshal.GetFunctionPointerForDelegate(parser), 0));
        // A function pointer does not keep its delegate alive; without this the collector could
        // take it during the native call.
        GC.KeepAlive(parser);
    }
}
