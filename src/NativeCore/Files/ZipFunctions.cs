/*
 * Gives native callers two ways into zip archives. Open puts an archive into a shared table and
 * returns its number, which GetSize and Extract look up through Find until Close removes it. Unzip
 * needs no number: it opens the archive by path, lets ZipSelection choose the entries, and works
 * through them while it updates the totals in the caller's arguments and calls back. Both ways of
 * extracting go through PlaceIn for the target path, then Write, and need Finish on the NewFiles
 * afterwards.
 */
using System;
using System.Collections.Concurrent;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using System.Threading;
using Engine;

namespace NativeCore;

/// <summary>Sizes that do not fit are answered with the largest number that does.</summary>
static unsafe class ZipFunctions
{
    const int Success = 0, Failure = -1;

    /// <summary>Callers hold numbers: one that is wrong or closed finds nothing and harms nothing.</summary>
    static readonly ConcurrentDictionary<nint, ZipPackage> s_open = new();
    /// <summary>
    /// Raised before use, so the first number is 1 and 0 is left to mean that Open failed.
    /// </summary>
    static int s_lastHandle;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static nint Open(byte* path)
    {
        try
        {
            var archive = ZipPackage.Open(NativeText.ReadPath(path));
            nint handle = Interlocked.Increment(ref s_lastHandle);
            s_open[handle] = archive;
            return handle;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, 0);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Close(nint handle)
    {
        // Removing comes first, so of two threads that close the same number only one disposes the
        // archive. The other gets -1, and no error is noted for it.
        if (!s_open.TryRemove(handle, out var archive)) return Failure;
        archive.Dispose();
        return Success;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int GetSize(nint handle, byte* name)
    {
        try
        {
            return Saturate(Find(handle, name).Size);
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    /// <summary>Gives the number of bytes written. A flattened file lies in the folder itself, else in the entry's folders below it.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Extract(nint handle, byte* name, byte* folder, int flatten, int usage)
    {
        try
        {
            ZipEntry entry = Find(handle, name);
            DiskSpace.Require(usage, entry.Size, 0);
            using var file = new NewFiles();
            // With flatten, an entry "a/b/c.txt" goes to "c.txt" in the folder, else to
            // "a/b/c.txt" below it.
            Write(entry, ZipSelection.PlaceIn(NativeText.ReadPath(folder), flatten != 0 ? Path.GetFileName(entry.Name) : entry.Name), file);
            file.Finish();
            return Saturate(entry.Size);
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    internal static int Unzip(byte* path, byte* folder, int usage, UnzipArgs* args)
    {
        try
        {
            (args->TotalSize, args->TotalWritten, args->FileCount) = (0, 0, 0);
            using var archive = ZipPackage.Open(NativeText.ReadPath(path));
            var chosen = new ZipSelection(args).Choose(archive);
            long total = 0;
            foreach (var (entry, _) in chosen) total += entry.Size;
            (args->TotalSize, args->FileCount) = (Saturate(total), chosen.Count);

            // The totals are set by now, so the callback can read them. The space check follows
            // it, so a failure there, as in any later step, means OnBegin ran and OnEnd does not.
            if (args->OnBegin != null) args->OnBegin(args->Context);
            if (args->ScanOnly == 0) DiskSpace.Require(usage, total, args->Context);
            using var files = new NewFiles();
            long written = 0;
            foreach (var (entry, name) in chosen)
            {
                // A scan reports each chosen entry but writes none, and TotalWritten stays 0.
                if (args->ScanOnly == 0)
                {
                    Write(entry, ZipSelection.PlaceIn(NativeText.ReadPath(folder), name), files);
                    // The sum is kept as a long and cut only when stored: two entries of
                    // 1,500,000,000 bytes show 2,147,483,647 instead of a negative number.
                    args->TotalWritten = Saturate(written += entry.Size);
                }
                // Files are finished in batches, and the call after the loop takes the rest.
                // Progress for an entry may therefore be reported before its batch is finished.
                if (files.IsFull) files.Finish();
                Report(args, entry);
            }
            files.Finish();
            if (args->OnEnd != null) args->OnEnd(args->Context);
            return Success;
        }
        catch (Exception failure)
        {
            return LastError.Answer(failure, Failure);
        }
    }

    static void Report(UnzipArgs* args, ZipEntry entry)
    {
        if (args->OnProgress == null) return;
        // GetBytes adds no terminator, so the zero is part of the string. The array is pinned only
        // for the call; a callback that wants to keep the name must copy it.
        fixed (byte* name = Encoding.UTF8.GetBytes(entry.Name + '\0')) args->OnProgress(name, Saturate(entry.Size), args->Context);
    }

    static ZipEntry Find(nint handle, byte* name)
    {
        if (!s_open.TryGetValue(handle, out var archive)) throw new ArgumentException("the zip archive is not open");
        string wanted = NativeText.ReadPath(name);
        // The pattern turns down null and folders alike, so both end in the same exception.
        return archive.Find(wanted) is { IsFolder: false } entry ? entry : throw new FileNotFoundException($"the zip archive has no file '{wanted}'");
    }

    static void Write(ZipEntry entry, string path, NewFiles files)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        // The callback writes to the path it is handed, not to the final one.
        files.Add(path, overwrite: true, unfinished =>
        {
            using Stream source = entry.OpenChecked(), target = File.Create(unfinished);
            source.CopyTo(target);
        });
    }

    static int Saturate(long size) => (int)Math.Min(size, int.MaxValue);
}
