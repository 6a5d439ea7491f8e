/*
 * Checks the file functions of NativeAPI on a temporary file of 16 bytes that each test gets anew.
 * Paths are cut at a NUL, pieces are read into pinned memory, and digests come back as lower-case
 * hex. Failures show in the result, as false, -1 or an empty string, and not as exceptions.
 */
using System;
using System.IO;
using System.Linq;
using System.Text;
using Morvek.Core;

namespace Morvek.Tests.Device;

/// <summary>Without the native library, as the tests of this module run.</summary>
public sealed class FileFunctionTests : IDisposable
{
    readonly string _file = Path.GetTempFileName();

    public FileFunctionTests()
    {
        TestHost.Get();
        File.WriteAllText(_file, "0123456789abcdef");
    }

    public void Dispose() => File.Delete(_file);

    [Fact]
    public void A_path_ends_at_its_first_NUL()
    {
        string path = _file + "\0more";
        Assert.Equal((true, false, 16), (NativeAPI.IsFile(path), NativeAPI.IsDirectory(path), NativeAPI.GetFileSize(path)));
        // The parts of the tuple run from left to right: the first DeleteFile removes the file, so
        // the second one returns false and the size is -1.
        Assert.Equal((true, false, false, -1), (NativeAPI.DeleteFile(path), File.Exists(_file), NativeAPI.DeleteFile(path), NativeAPI.GetFileSize(path)));
    }

    /// <summary>
    /// From offset 10 only 6 of the 16 bytes are left, and behind the end there are 0. A size of 0
    /// is an error, hence -1.
    /// </summary>
    [Theory]
    [InlineData(13, 0, 13, "0123456789abc")]
    [InlineData(13, 10, 6, "abcdef")]
    [InlineData(13, 99, 0, "")]
    [InlineData(0, 0, -1, "")]
    public unsafe void A_piece_of_a_file_is_read_into_memory(int size, int offset, int expected, string text)
    {
        // The array is longer than any size asked for, so bytes written past the limit would show
        // up in the text.
        byte[] memory = new byte[20];
        fixed (byte* place = memory) Assert.Equal(expected, NativeAPI.ReadFileBytesUnsafe(_file, (nint)place, size, offset, out int _));
        Assert.Equal(text, Encoding.ASCII.GetString(memory).TrimEnd('\0'));
    }

    [Fact]
    public void Digests_are_those_of_other_tools()
    {
        File.WriteAllBytes(_file, [.. Enumerable.Repeat((byte)'a', 100_000)]);
        Assert.Equal(("1be2fa87", "1af6d6f2f682f76f80e606aeaaee1680"), (NativeAPI.HashFileCrc32(_file), NativeAPI.HashFileMD5(_file)));
        File.WriteAllText(_file, "");
        Assert.Equal(("00000000", "", ""), (NativeAPI.HashFileCrc32(_file), NativeAPI.HashFileCrc32(_file + "x"), NativeAPI.HashFileMD5(_file + "x")));
    }
}
