/*
 * Extracts archives with the native unzip functions, whole ones through Unzip and single entries
 * through an opened handle. Unzip answers with four numbers: the error, the count of chosen
 * entries, their total size and how much of it was extracted. The tests compare these with the
 * files on disk and cover forged sizes, damaged bytes, names that lead outside and a refusal of
 * disk space.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Threading.Tasks;
using Morvek.NativeCore;

namespace Launcher.Tests.NativeCore;

public class ZipTests
{
    [Fact]
    public void A_whole_archive_is_extracted_by_folders_and_reported()
    {
        using var folder = new NativeFolder();
        string zip = folder.WriteZip("a.zip", ("scripts/a/b.txt", "123"), ("scripts/c.txt", "1234"), ("scriptsx/d.txt", "1"));
        var seen = new List<string>();
        int[] result = UnzipHelper.Unzip(
            zip, folder["out"], ["scripts"], ["scripts/a"], () => seen.Add("begin"), (name, size) => seen.Add($"{name} {size}"), () => seen.Add("end"),
            useSubUnzipPath: true, scanOnly: false, showFileNameInProgress: true, usage: 0);
        // Only scripts/c.txt is left: scripts/a is excluded, and scriptsx merely begins with the
        // same letters. Its four bytes are both the total and the extracted size.
        Assert.Equal([0, 1, 4, 4], result);
        Assert.Equal(["begin", "scripts/c.txt 4", "end"], seen);
        // useSubUnzipPath drops the chosen folder from the path, so the file lies directly in out.
        Assert.Equal("1234", File.ReadAllText(folder["out/c.txt"]));
        Assert.Single(Directory.GetFiles(folder["out"], "*", SearchOption.AllDirectories));
    }

    [Fact]
    public void Two_games_may_extract_into_the_same_folder_at_once()
    {
        using var folder = new NativeFolder();
        string zip = folder.WriteZip("a.zip", [.. Enumerable.Range(0, 50).Select(static i => ($"{i}.txt", "text"))]);
        int[] errors = new int[4];
        // Four extractions write the same fifty files at the same time; each has to end without an
        // error even when another has just made the file.
        Parallel.For(0, errors.Length, i => errors[i] = UnzipHelper.Unzip(zip, folder["out"], null, null, null, null, null, false, false, false, 0)[0]);
        Assert.Equal(new int[errors.Length], errors);
        Assert.Equal(50, Directory.GetFiles(folder["out"]).Length);
    }

    /// <summary>Half of each character would name no entry: all would be left behind, or what is to stay would come along.</summary>
    [Fact]
    public void Entries_are_chosen_by_names_in_any_script()
    {
        using var folder = new NativeFolder();
        string zip = folder.WriteZip("a.zip", ("图片/蝴蝶.png", "1"), ("图片/é.png", "12"), ("图片/旧/a.png", "123"), ("b.png", "1234"));
        // Two entries of one and two bytes are chosen; the one under 旧 is excluded and b.png lies
        // outside 图片.
        Assert.Equal([0, 2, 3, 3], UnzipHelper.Unzip(zip, folder["out"], ["图片"], ["图片/旧"], null, null, null, true, false, false, 0));
        Assert.Equal("1", File.ReadAllText(folder["out/蝴蝶.png"]));

        Assert.NotEqual(0, UnzipHelper.Unzip(folder["没有.zip"], folder["out"], null, null, null, null, null, false, false, false, 0)[0]);
        Assert.Contains("没有.zip", DLLAPI.crt_strerror());
    }

    /// <summary>The sizes in the directory are forged, as such an archive would take long to write.</summary>
    [Fact]
    public void Sizes_beyond_2_GB_are_told_as_the_largest_number()
    {
        const int HeadMark = 0x02014b50, SizePlace = 24, Part = 2 << 20;
        using var folder = new NativeFolder();
        using (var archive = ZipFile.Open(folder["a.zip"], ZipArchiveMode.Create))
        {
            for (int i = 0; i < 2; i++)
            {
                using Stream entry = archive.CreateEntry($"{i}", CompressionLevel.Fastest).Open();
                // Random bytes do not shrink when compressed, so the two entries fill at least
                // twice Part.
                entry.Write(Random.Shared.GetItems<byte>([.. Enumerable.Range(0, 256).Select(static i => (byte)i)], Part));
            }
        }
        byte[] zip = File.ReadAllBytes(folder["a.zip"]);
        // Starts behind the data of the entries, where random bytes could look like a mark, and so
        // finds the directory at the end.
        for (int i = 2 * Part; i < zip.Length - SizePlace; i++)
        {
            // Each entry now claims 3 x 2^29 bytes, about 1.6 billion. One such size still fits an
            // int, but the sum of 3 x 2^30 does not.
            if (BitConverter.ToInt32(zip, i) == HeadMark) BitConverter.TryWriteBytes(zip.AsSpan(i + SizePlace), 3u << 29);
        }
        long told = 0;
        // With scanOnly nothing is extracted, so the forged sizes do no harm and the last number
        // is 0. The sum is capped in the result, while the sizes told one by one add up to the
        // true total.
        int[] result = UnzipHelper.Unzip(folder.Write("b.zip", zip), folder["out"], null, null, null, (_, size) => told += size, null, false, true, false, 0);
        Assert.Equal([0, 2, int.MaxValue, 0], result);
        Assert.Equal(3L << 30, told);
    }

    [Fact]
    public void Entries_that_leave_the_folder_are_refused()
    {
        using var folder = new NativeFolder();
        string zip = folder.WriteZip("a.zip", ("../evil.txt", "1"));
        Assert.NotEqual(0, UnzipHelper.Unzip(zip, folder["out"], null, null, null, null, null, false, false, false, 0)[0]);
        // This is where the entry would land if its path were followed from out.
        Assert.False(File.Exists(folder["evil.txt"]));
    }

    /// <summary>One entry is short enough to be stored as it is, the other is compressed.</summary>
    [Fact]
    public void A_damaged_archive_gives_whole_files_or_an_error()
    {
        using var folder = new NativeFolder();
        string[] texts = ["xyz", new string('a', 200)];
        using (var archive = ZipFile.Open(folder["a.zip"], ZipArchiveMode.Create))
        {
            for (int i = 0; i < texts.Length; i++)
            {
                using var writer = new StreamWriter(archive.CreateEntry($"{i}.txt", i == 0 ? CompressionLevel.NoCompression : CompressionLevel.Optimal).Open());
                writer.Write(texts[i]);
            }
        }
        byte[] whole = File.ReadAllBytes(folder["a.zip"]);
        for (int i = 0; i < whole.Length; i++)
        {
            byte[] damaged = [.. whole];
            damaged[i] ^= 0x55;
            // A folder for each damaged byte keeps files of earlier rounds out of the check.
            string output = folder[$"out{i}"];
            UnzipHelper.Unzip(folder.Write("b.zip", damaged), output, null, null, null, null, null, false, false, false, 0);
            // The error number is not looked at: a change may hit a byte that does not matter, and
            // then success is right too.
            if (!Directory.Exists(output)) continue;
            // The damage may have changed a name, so files are judged by content alone, which must
            // equal one of the two texts in full.
            foreach (string file in Directory.GetFiles(output, "*", SearchOption.AllDirectories)) Assert.Contains(File.ReadAllText(file), texts);
        }
    }

    [Fact]
    public void Single_entries_are_read_by_name()
    {
        using var folder = new NativeFolder();
        nint zip = UnzipHelper._ZipOpen(folder.WriteZip("a.zip", ("a/b.txt", "hello")));
        Assert.Equal(5, UnzipHelper._ZipFileSize(zip, "a/b.txt"));
        // A folder's name is no entry here and gives a negative number, as does a closed handle
        // further down.
        Assert.True(UnzipHelper._ZipFileSize(zip, "a") < 0);
        // The answer is the number of bytes written, and the file goes into out without the folder
        // a of its entry.
        Assert.Equal(5, UnzipHelper._UnzipFile(zip, "a/b.txt", folder["out"], 1, 0));
        Assert.Equal("hello", File.ReadAllText(folder["out/b.txt"]));
        Assert.Equal(0, DLLAPI.Morvek_ZipClose(zip));
        Assert.True(UnzipHelper._ZipFileSize(zip, "a/b.txt") < 0);
        // What is no archive gives the handle 0.
        Assert.Equal(0, UnzipHelper._ZipOpen(folder.Write("no.zip", [1, 2, 3])));
    }

    [Fact]
    public void A_registered_answer_can_refuse_the_room()
    {
        using var folder = new NativeFolder();
        nint zip = UnzipHelper._ZipOpen(folder.WriteZip("a.zip", ("b.txt", "hello")));
        // Refuses by answering 0 to a request for exactly the five bytes of the entry. It is kept
        // in a variable because the same delegate is needed to unregister it.
        Func<int, nint, int> refuse = (size, _) => size == 5 ? 0 : 1;
        DiskSpaceRequireHandler.RegisterRequireDiskSpaceHook(12, refuse);
        // The 12 at the end matches the number under which the answer was registered, and so
        // brings it into play.
        Assert.True(UnzipHelper._UnzipFile(zip, "b.txt", folder["out"], 1, 12) < 0);
        Assert.False(File.Exists(folder["out/b.txt"]));
        DiskSpaceRequireHandler.UnregisterRequireDiskSpaceHook(12, refuse);
        // The same call succeeds once the answer is unregistered, so the refusal alone had stopped
        // it.
        Assert.Equal(5, UnzipHelper._UnzipFile(zip, "b.txt", folder["out"], 1, 12));
        DLLAPI.Morvek_ZipClose(zip);
    }
}
