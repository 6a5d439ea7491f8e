/*
 * Reads archives made by ZipArchive through ZipPackage, first whole and then with bytes changed at
 * chosen places. MakeArchive puts no comment at the end by default, so the tests can count back
 * from the end of the file to fields of the end record. Damage must show as InvalidDataException,
 * either on opening the package or on reading an entry.
 */
using System;
using System.Buffers.Binary;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Text;
using System.Threading.Tasks;

namespace Engine.Tests.Data;

public class ZipPackageTests
{
    /// <summary>
    /// The numbers 0 to 19999, each with a comma, make 108890 bytes.
    /// </summary>
    static readonly byte[] s_long = Encoding.UTF8.GetBytes(string.Concat(Enumerable.Range(0, 20000).Select(i => $"{i},")));

    static byte[] MakeArchive(string comment = "")
    {
        var memory = new MemoryStream();
        // ZipArchive writes its directory when it is disposed, so the bytes are taken after this
        // block; leaveOpen keeps the stream usable until then.
        using (var archive = new ZipArchive(memory, ZipArchiveMode.Create, leaveOpen: true))
        {
            archive.Comment = comment;
            archive.CreateEntry("assets/");
            Write(archive, "assets/ünï.txt", CompressionLevel.Optimal, s_long);
            Write(archive, "assets/raw.bin", CompressionLevel.NoCompression, [1, 2, 3, 4, 5]);
            Write(archive, "empty", CompressionLevel.Optimal, []);
        }
        return memory.ToArray();

        static void Write(ZipArchive archive, string name, CompressionLevel level, byte[] bytes)
        {
            using Stream stream = archive.CreateEntry(name, level).Open();
            stream.Write(bytes);
        }
    }

    [Fact]
    public void Lists_and_reads_entries_also_from_several_threads()
    {
        // The comment holds the signature of the end record, which a search from the end meets
        // before the real one.
        using var zip = new ZipPackage(new MemoryStream(MakeArchive("a comment with PK\u0005\u0006 inside, followed by more text")));
        Assert.Equal(["assets/", "assets/ünï.txt", "assets/raw.bin", "empty"], zip.Entries.Select(e => e.Name));
        Assert.Equal([true, false, false, false], zip.Entries.Select(e => e.IsFolder));
        Assert.Null(zip.Find("Empty"));
        Assert.Empty(zip.Find("empty")!.ReadAll());
        // All eight reads share one package and one stream, so a read that relied on the stream's
        // position could get bytes meant for another.
        Parallel.For(0, 8, _ => Assert.Equal(s_long, zip.Find("assets/ünï.txt")!.ReadAll()));
    }

    [Fact]
    public void Stored_entries_give_streams_that_seek()
    {
        byte[] file = MakeArchive();
        using var zip = new ZipPackage(new MemoryStream(file));
        ZipEntry entry = zip.Find("assets/raw.bin")!;
        Assert.True(entry.IsStored);
        // FindData gives the place of the entry's content in the file, where stored bytes lie
        // unchanged.
        Assert.Equal([1, 2, 3, 4, 5], file.AsSpan((int)entry.FindData(), 5).ToArray());
        using Stream stream = entry.Open();
        // Two before the end of five bytes is position 3, so 4 and 5 follow and then the end.
        stream.Seek(-2, SeekOrigin.End);
        Assert.Equal((4, 5, -1), (stream.ReadByte(), stream.ReadByte(), stream.ReadByte()));
    }

    [Fact]
    public void Damaged_archives_are_refused_whatever_they_state()
    {
        byte[] good = MakeArchive();
        Assert.Throws<InvalidDataException>(() => new ZipPackage(new MemoryStream(good[..^10])));
        Assert.Throws<InvalidDataException>(() => new ZipPackage(new MemoryStream(new byte[100])));
        Assert.Throws<InvalidDataException>(() => new ZipPackage(new MemoryStream()));
        // Without a comment the end record takes the last 22 bytes, and the start of the directory
        // is stated at its offset 16, thus 6 from the end.
        int directory = BinaryPrimitives.ReadInt32LittleEndian(good.AsSpan(good.Length - 6));
        // Every number of the directory, one after the other, as large as it can be.
        for (int at = directory; at < good.Length; at++)
        {
            byte[] bad = [.. good];
            for (int i = at; i < Math.Min(at + 4, bad.Length); i++) bad[i] = 0xff;
            // Some changes do no harm and may be read without an error. Any exception other than
            // InvalidDataException fails the test.
            try
            {
                using var zip = new ZipPackage(new MemoryStream(bad));
                foreach (ZipEntry entry in zip.Entries) entry.ReadAll();
            }
            catch (InvalidDataException) { }
        }
    }

    [Fact]
    public void An_encrypted_entry_is_refused_alone()
    {
        byte[] file = MakeArchive();
        // The name occurs in the local header and later in the directory, so the last match is the
        // directory's. The fixed part of a directory header, 46 bytes, stands before it.
        int entry = file.AsSpan().LastIndexOf("assets/raw.bin"u8) - 46;
        // Bit 0 of the flags marks encryption. The compressed size grows from 5 to 17, for the 12
        // bytes that ZIP encryption puts ahead of the data.
        file[entry + 8] |= 1;
        file[entry + 20] += 12;
        using var zip = new ZipPackage(new MemoryStream(file));
        Assert.Throws<InvalidDataException>(() => zip.Find("assets/raw.bin")!.ReadAll());
        Assert.Equal(s_long, zip.Find("assets/ünï.txt")!.ReadAll());
    }

    [Fact]
    public void A_directory_with_more_entries_than_it_states_loses_none()
    {
        byte[] file = MakeArchive();
        // These are the low bytes of both entry counts in the end record, 14 and 12 from the end.
        // The archive has four entries.
        file[^12] = file[^14] = 3;
        Assert.Contains("more than the 3 entries", Assert.Throws<InvalidDataException>(() => new ZipPackage(new MemoryStream(file))).Message);
    }

    [Fact]
    public void Changed_bytes_are_noticed()
    {
        byte[] file = MakeArchive();
        using var zip = new ZipPackage(new MemoryStream(file));
        foreach (string name in new[] { "assets/raw.bin", "assets/ünï.txt" })
        {
            // MemoryStream uses the array itself, so the open package sees the change. In the
            // stored entry the 4 becomes 68 with the size unchanged, which leaves the check sum to
            // tell.
            file[zip.Find(name)!.FindData() + 3] ^= 0x40;
            Assert.Throws<InvalidDataException>(() => zip.Find(name)!.ReadAll());
        }
    }
}
