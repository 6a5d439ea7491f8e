using System;
using System.Collections.Generic;
using System.IO;
using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Engine;

/// <summary>
/// Files that get their names when all of them are on the disk: a program that ends in between, or a power cut, leaves the old file of each,
/// or none. The disk is waited for once, not for every file.
/// </summary>
public sealed partial class NewFiles : IDisposable
{
    const int MostAtOnce = 128;

    readonly List<(string Path, string Unfinished, bool Overwrite)> _waiting = [];

    /// <summary>Whether it is time for <see cref="Finish"/>: a program that is killed should not leave thousands of nameless files.</summary>
    public bool IsFull => _waiting.Count >= MostAtOnce;

    /// <summary>Writes the file under a temporary name, through the callback. The folder must exist.</summary>
    public void Add(string path, bool overwrite, Action<string> write)
    {
        if (!overwrite && File.Exists(path)) throw new IOException($"'{path}' exists already");
        // A second game may run in the same folder and write the same file.
        string unfinished = $"{path}.{Path.GetRandomFileName()}.unfinished";
        _waiting.Add((path, unfinished, overwrite));
        try
        {
            write(unfinished);
        }
        catch
        {
            _waiting.RemoveAt(_waiting.Count - 1);
            File.Delete(unfinished);
            throw;
        }
    }

    /// <summary>Gives the files their names, in the order in which they were written.</summary>
    /// <exception cref="AggregateException">Some could not get theirs; all others have it.</exception>
    public void Finish()
    {
        if (_waiting.Count == 0) return;
        SyncDiskOf(_waiting[^1].Unfinished);
        var failures = new List<Exception>();
        foreach ((string path, string unfinished, bool overwrite) in _waiting)
        {
            try
            {
                File.Move(unfinished, path, overwrite);
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                failures.Add(new IOException($"'{path}' cannot be written: {e.Message}", e));
                File.Delete(unfinished);
            }
        }
        _waiting.Clear();
        if (failures.Count > 0) throw new AggregateException(failures);
    }

    /// <summary>Deletes what did not get its name.</summary>
    public void Dispose()
    {
        foreach ((_, string unfinished, _) in _waiting) File.Delete(unfinished);
        _waiting.Clear();
    }

    static void SyncDiskOf(string path)
    {
        using SafeFileHandle file = File.OpenHandle(path);
        if (SyncDisk(file) != 0) throw new IOException($"The disk of '{path}' does not take the files: {Marshal.GetLastPInvokeErrorMessage()}");
    }

    [LibraryImport("libc", EntryPoint = "syncfs", SetLastError = true)]
    private static partial int SyncDisk(SafeFileHandle file);
}
