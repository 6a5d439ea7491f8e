/*
 * Builds small archives and checks both what extraction writes and what it tells its listeners. A
 * test sets filters or switches in the shared arguments first, then Extract writes the archive and
 * unpacks it. The callbacks add their lines to _calls in order, and Files lists what lies on disk
 * beside the archive.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using System.Linq;
using Morvek.Base;

public sealed class ZipExtractionTests : IDisposable
{
    readonly string _root = Directory.CreateTempSubdirectory("zip-").FullName;
    readonly List<string> _calls = [];
    readonly FileUtils.ExtractZipArgs _args;

    public ZipExtractionTests()
    {
        TestHost.Get();
        _args = new FileUtils.ExtractZipArgs
        {
            onBegin = (count, bytes) => _calls.Add($"begin {count} {bytes}"),
            onProgress = (name, size) => _calls.Add($"{name} {size}"),
            onEnd = () => _calls.Add("end"),
        };
    }

    string Archive => $"{_root}/archive.zip";
    string Target => $"{_root}/out";

    public void Dispose() => Directory.Delete(_root, true);

    void Extract(params (string name, int size)[] entries)
    {
        // The block has to end before extraction starts, since the archive's directory is written
        // when the ZipArchive is disposed.
        using (var zip = new ZipArchive(File.Create(Archive), ZipArchiveMode.Create))
        {
            foreach ((string name, int size) in entries)
            {
                using Stream entry = zip.CreateEntry(name).Open();
                entry.Write(new byte[size]);
            }
        }
        FileUtils.ExtractZipFile(Archive, Target, _args);
    }

    string[] Files() =>
        [.. from file in Directory.GetFiles(_root, "*", SearchOption.AllDirectories) where file != Archive select file[(_root.Length + 1)..]];

    [Fact]
    public void Files_of_a_folder_are_written_without_it_and_none_leaves_the_target()
    {
        using var log = new LogNotes();
        (_args.srcDirectories, _args.excludeDirectories) = (["scripts"], ["*/a/*"]);
        // The first entry falls to the exclusion, and "scriptsx" merely begins like the chosen
        // folder. The entry that climbs out is still counted, so the beginning tells 2 files and 4
        // + 6 = 10 bytes, but it is refused with one message. The folder entry is neither counted
        // nor reported.
        Extract(("scripts/a/b.txt", 3), ("scriptsx/c.txt", 1), ("scripts/../../evil.txt", 4), ("scripts/x.y/", 0), ("scripts/x.y/data.bin", 6));

        Assert.Equal(["begin 2 10", "data.bin 6", "end"], _calls);
        Assert.Equal(["out/x.y/data.bin"], Files());
        Assert.Contains("'scripts/../../evil.txt'", Assert.Single(log.Messages));
    }

    [Fact]
    public void Rooted_paths_and_those_of_windows_stay_inside_too()
    {
        Extract((@"sub\..\..\evil", 1), ("/evil", 1), (@"sub\good", 1), ("..", 1));
        // All four entries are counted and one is written. The listener hears its name as it
        // stands in the archive, while on disk the backslash has become a folder.
        Assert.Equal(["begin 4 4", @"sub\good 1", "end"], _calls);
        Assert.Equal(["out/sub/good"], Files());
        Assert.False(File.Exists("/evil"));
    }

    /// <summary>Many files, so that their names come in several goes, and one that cannot have its own.</summary>
    [Fact]
    public void Files_without_a_place_are_told_and_leave_nothing_behind()
    {
        // A folder that is not empty occupies the place of f7, so that one entry of 300 must fail
        // while the other 299 are written.
        Directory.CreateDirectory(Target + "/f7/inside");
        using var log = new LogNotes();
        Extract([.. Enumerable.Range(0, 300).Select(static i => ($"f{i}", i % 9))]);
        Assert.Contains($"'{Target}/f7'", Assert.Single(log.Entries).exception!.Message);
        Assert.Equal(299, Files().Length);
        // Cutting off the five characters of "out/f" leaves the entry's number, from which its
        // size follows: "out/f12" must hold 12 % 9 = 3 bytes.
        Assert.All(Files(), file => Assert.Equal(int.Parse(file[5..]) % 9, new FileInfo($"{_root}/{file}").Length));
    }

    [Fact]
    public void Scan_tells_whole_paths_and_writes_nothing()
    {
        _args.scanOnly = true;
        Extract(("a/b", 2), ("c", 3));
        Assert.Equal(["begin 2 5", "a/b 2", "c 3", "end"], _calls);
        Assert.Empty(Files());
    }

    [Fact]
    public void End_is_told_also_when_there_is_nothing_to_do_or_the_archive_is_damaged()
    {
        // An empty list of folders selects nothing, so the end is told without a beginning. The
        // two calls that throw below tell it as well, which makes three.
        _args.srcDirectories = [];
        Extract(("a", 1));
        File.WriteAllText(Archive, "no archive");
        Assert.Throws<InvalidDataException>(() => FileUtils.ExtractZipFile(Archive, Target, _args));
        Assert.Throws<FileNotFoundException>(() => FileUtils.ExtractZipFile(Target, Target, _args));
        Assert.Equal(["end", "end", "end"], _calls);
    }

    [Fact]
    public void Listener_that_fails_stops_nothing()
    {
        _args.onBegin = static (_, _) => throw new InvalidOperationException();
        Extract(("a", 1), ("b", 1));
        Assert.Equal(["a 1", "b 1", "end"], _calls);
    }
}
