/*
 * Checks the native file functions against what .NET sees in the same folder: questions about
 * files, long paths, free space and the decoding of stored bundles. Each test works in a
 * NativeFolder of its own, which also registers the library. Failures are expected as return
 * values such as -1, false or an empty text, not as exceptions.
 */
using System;
using System.IO;
using System.Linq;
using Engine;
using Morvek.NativeCore;

namespace Launcher.Tests.NativeCore;

public class NativeFileTests
{
    [Fact]
    public void Files_are_asked_read_moved_and_deleted()
    {
        using var folder = new NativeFolder();
        string file = folder.Write("é.bin", [1, 2, 3, 4, 5]);
        Assert.True(IOUtil._IsFile(file) && IOUtil._IsDirectory(folder.Path) && !IOUtil._IsFile(folder.Path));
        Assert.Equal(5, IOUtil._GetFileSize(file));
        Assert.Equal(new DateTimeOffset(File.GetLastWriteTimeUtc(file)).ToUnixTimeSeconds(), IOUtil._GetLastWriteTime(file));
        byte[] buffer = new byte[2];
        // Asks for 100 bytes from offset 3. The file has two left and the buffer has room for two,
        // and the answer is the number really read.
        Assert.Equal(2, IOUtil._ReadFileBytesEx(file, buffer, 100, 3, 0));
        Assert.Equal([4, 5], buffer);
        Assert.Equal("7cfdd07889b3295d6a550914ab35e068", DLLAPI.Morvek_MD5File(file));
        Assert.True(IOUtil._RenameFile(file, folder["b"]) && IOUtil._DeleteFile(folder["b"]));
        Assert.False(IOUtil._DeleteFile(folder["b"]));
        // The error number belongs to the failed deletion just before; another native call in
        // between could replace it. 2 is the number for a missing file.
        Assert.Equal(2, DLLAPI.crt_errno());
        Assert.Contains(folder["b"], DLLAPI.crt_strerror());
        Assert.Equal((-1, -1L, "", false),
            (IOUtil._GetFileSize(""), IOUtil._GetLastWriteTime(null!), DLLAPI.Morvek_MD5File(folder["none"]), IOUtil._RenameFile("", "x")));
    }

    /// <summary>As plain texts they would reach native code with half of each character, with question marks, or as other letters.</summary>
    [Theory]
    [InlineData("日", 4)]
    [InlineData("日", 18)]
    [InlineData("Ã©", 4)]
    public void Long_paths_that_would_be_cut_name_the_right_files(string letters, int depth)
    {
        using var folder = new NativeFolder();
        // Each folder name repeats the letters 60 times. Four levels of 日 give 243 characters and
        // eighteen give 1097, which lie on both sides of the 1024 where the form of passed texts
        // changes. The bytes of Ã© in Latin-1 are those of é in UTF-8, so a wrong form would name
        // another folder without any error.
        string deep = folder[string.Join('/', Enumerable.Repeat(string.Concat(Enumerable.Repeat(letters, 60)), depth))], file = deep + "/x";
        Assert.True(IOUtil._MakeDirectories(deep) && IOUtil._IsDirectory(deep) && !IOUtil._IsFile(file));
        File.WriteAllBytes(file, [1, 2, 3]);
        Assert.True(IOUtil._IsFile(file));
        Assert.Equal((3, new DateTimeOffset(File.GetLastWriteTimeUtc(file)).ToUnixTimeSeconds()), (IOUtil._GetFileSize(file), IOUtil._GetLastWriteTime(file)));
        byte[] buffer = new byte[5];
        // From offset 1 only two of the three bytes remain, and the rest of the buffer must stay
        // untouched.
        Assert.Equal(2, IOUtil._ReadFileBytesEx(file, buffer, 5, 1, 0));
        Assert.Equal([2, 3, 0, 0, 0], buffer);
        Assert.Equal("5289df737df57326fcdd22597afb1fac", DLLAPI.Morvek_MD5File(file));
        Assert.True(IOUtil._RenameFile(file, file + "2") && IOUtil._DeleteFile(file + "2"));
        Assert.Equal((-1, -1L, ""), (IOUtil._GetFileSize(file), IOUtil._GetLastWriteTime(file), DLLAPI.Morvek_MD5File(file)));

        Assert.Equal(0, UnzipHelper.Unzip(folder.WriteZip("a.zip", ("b", "1")), deep, null, null, null, null, null, false, false, false, 0)[0]);
        Assert.Equal("1", File.ReadAllText(deep + "/b"));
        Assert.Equal(0, BinaryLoader.BinFile_Create(deep + "/b", "", deep + "/packed", ""));
        Assert.Equal([(byte)'1'], BinaryLoader.BinFile_Load(deep + "/packed", "")!);
        // The long folder holds b and packed, the top one a.zip and the first long folder. A path
        // misread in any call above that creates something would leave one entry more.
        Assert.Equal((2, 2), (Directory.GetFiles(deep).Length, Directory.GetFileSystemEntries(folder.Path).Length));
    }

    [Fact]
    public void Free_space_is_that_of_the_disk_also_for_a_path_to_come()
    {
        using var folder = new NativeFolder();
        // The folder does not exist, so the answer has to come from the disk on which it would be
        // made.
        long free = DiskSpaceRequireHandler.GetDiskFreeSpace(folder["not/yet"]);
        Assert.InRange(free, 1, new DriveInfo(folder.Path).TotalSize);
    }

    /// <summary>Every seed gives one of five kinds of pad block: 12, 16, 20, 24 or 28 bytes.</summary>
    [Fact]
    public void Stored_bundles_are_decoded_whatever_stands_in_front()
    {
        using var folder = new NativeFolder();
        byte[] plain = [.. "ENGPACK\0"u8, 0, 0, 0, 1, .. Enumerable.Range(0, 100).Select(i => (byte)i)];
        // Hide works in place, so it gets a copy and the plain bytes remain for the comparison.
        byte[] hidden = [.. plain];
        Assert.True(StoredBundle.Hide(hidden));
        // The query is lazy: the checks inside it run only when the last assertion goes through
        // the lengths.
        var lengths = Enumerable.Range(0, 60).Select(i =>
        {
            // In unchecked arithmetic the product wraps from i = 8 on, which also yields negative
            // seeds.
            byte[] pad = StoredBundle.MakePad(i * 0x12345677);
            string input = folder.Write("in", [.. pad, .. hidden]), output = folder["out"];
            int size = 0, usage = 0;
            nint none = 0;
            Assert.Equal(0, AssetBundleUtil._Decompress(ref input, ref output, ref size, ref usage, ref none, ref none));
            Assert.Equal((plain.Length, Convert.ToHexString(plain)), (size, Convert.ToHexString(File.ReadAllBytes(output))));
            // The tuple is evaluated from left to right, so size is read after the call has set it
            // to the length of the whole file, pad included.
            Assert.Equal((pad.Length, pad.Length + plain.Length), (AssetBundleUtil._GetHeadOffset(ref input, ref size), size));

            input = folder.Write("in", [.. pad, .. plain]);
            // 1 says that nothing had to be decoded. The size is then that of the input with its
            // pad, not of the bundle alone.
            Assert.Equal((1, pad.Length + plain.Length), (AssetBundleUtil._Decompress(ref input, ref output, ref size, ref usage, ref none, ref none), size));
            return pad.Length;
        }).Distinct().Order();
        Assert.Equal([12, 16, 20, 24, 28], lengths);
    }

    [Theory]
    [InlineData("plain", 1)]
    [InlineData("rubbish", -2)]
    [InlineData("missing", -1)]
    public void Other_inputs_are_answered_by_number(string kind, int expected)
    {
        using var folder = new NativeFolder();
        if (kind != "missing") folder.Write("in", [.. kind == "plain" ? "ENGPACK\0"u8 : "RUBBISH\0"u8, .. new byte[60]]);
        string input = folder["in"], output = folder["out"];
        // Starting from -5 shows that the call really sets the size, also to 0 when it fails.
        int size = -5, usage = 0;
        nint none = 0;
        Assert.Equal(expected, AssetBundleUtil._Decompress(ref input, ref output, ref size, ref usage, ref none, ref none));
        // Eight bytes of mark and sixty of zeros make 68.
        Assert.Equal(kind == "plain" ? 68 : 0, size);
        size = -5;
        AssetBundleUtil._GetHeadOffset(ref input, ref size);
        Assert.Equal(kind == "plain" ? 68 : 0, size);
        // Also for a plain bundle nothing is written, so a caller that gets 1 has to go on with
        // the input.
        Assert.False(File.Exists(output));
    }
}
