/*
 * Writes two zip archives into a temporary folder, then times unpacking them and taking the MD5 of
 * the larger one, each through the native library and through the platform. All unpacking goes to
 * the same target folder, so after the first call the files are already there and are written
 * over.
 */
using System;
using System.IO;
using System.IO.Compression;
using System.Security.Cryptography;
using BenchmarkDotNet.Attributes;
using Morvek.NativeCore;
using NativeCore;

namespace Bench;

/// <summary>
/// An archive of 100 MB and one of 2,000 small files are unpacked, and a digest is made:
/// through the native core library and with the platform's classes.
/// </summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class Archives
{
    const int Files = 100, FileSize = 1 << 20, SmallFiles = 2000, SmallSize = 2000;

    /// <summary>
    /// Created with the object, before SetUp runs, and deleted with all its content by CleanUp.
    /// </summary>
    readonly string _folder = Directory.CreateTempSubdirectory("bench-").FullName;

    string Archive => Path.Combine(_folder, "data.zip");
    string SmallArchive => Path.Combine(_folder, "small.zip");
    string Target => Path.Combine(_folder, "out");

    /// <summary>
    /// A zip archive gets its directory when it is disposed, here at the end of the method, so
    /// neither file can be read before SetUp returns.
    /// </summary>
    [GlobalSetup]
    public void SetUp()
    {
        TestHost.Get();
        CoreLibrary.Register();
        var random = new Random(1);
        // One buffer serves all entries. Its first half is refilled with random bytes for each
        // large file and the rest stays zero, so 100 MB pack into a little over 50 MB.
        byte[] data = new byte[FileSize];
        using ZipArchive zip = ZipFile.Open(Archive, ZipArchiveMode.Create);
        for (int i = 0; i < Files; i++)
        {
            // Half of it packs well, as in game data.
            random.NextBytes(data.AsSpan(0, FileSize / 2));
            using Stream entry = zip.CreateEntry($"folder{i % 7}/file{i}.bin", CompressionLevel.Fastest).Open();
            entry.Write(data);
        }
        using ZipArchive small = ZipFile.Open(SmallArchive, ZipArchiveMode.Create);
        for (int i = 0; i < SmallFiles; i++)
        {
            using Stream entry = small.CreateEntry($"folder{i % 7}/file{i}.bin", CompressionLevel.Fastest).Open();
            // The start moves by one byte per file, so contents differ. The last file ends at 1999
            // + 2000 = 3999, well inside the random half, so these files hardly shrink.
            entry.Write(data, i, SmallSize);
        }
    }

    [GlobalCleanup]
    public void CleanUp() => Directory.Delete(_folder, true);

    [Benchmark(Baseline = true, Description = "unpack, platform")]
    public void PlatformUnpack() => ZipFile.ExtractToDirectory(Archive, Target, true);

    [Benchmark(Description = "unpack, ours")]
    public void OursUnpack() => new UnzipHelper()._Unzip(Archive, Target, 0);

    [Benchmark(Description = "2,000 small files, platform")]
    public void PlatformUnpackSmall() => ZipFile.ExtractToDirectory(SmallArchive, Target, true);

    [Benchmark(Description = "2,000 small files, ours")]
    public void OursUnpackSmall() => new UnzipHelper()._Unzip(SmallArchive, Target, 0);

    [Benchmark(Description = "MD5, platform")]
    public string PlatformDigest()
    {
        using FileStream file = File.OpenRead(Archive);
        return Convert.ToHexStringLower(MD5.HashData(file));
    }

    [Benchmark(Description = "MD5, ours")]
    public string OursDigest() => DLLAPI.Morvek_MD5File(Archive);
}
