using System;
using System.IO;
using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Engine;

/// <summary>Replaces files so that a crash leaves the old content or the new, never a part.</summary>
static partial class AtomicFile
{
    internal const UnixFileMode OwnerOnly = UnixFileMode.UserRead | UnixFileMode.UserWrite;
    const UnixFileMode OwnerWrites = OwnerOnly | UnixFileMode.GroupRead | UnixFileMode.OtherRead;

    internal static void Write(string path, byte[] content, UnixFileMode mode = OwnerWrites) => Write(path, file => file.Write(content), mode);

    internal static void Write(string path, Action<Stream> write, UnixFileMode mode = OwnerWrites)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        // A second game may run in the same folder and write the same file.
        string temporary = $"{path}.{Path.GetRandomFileName()}.tmp";
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows()) options.UnixCreateMode = mode;
        try
        {
            using (var file = new FileStream(temporary, options))
            {
                write(file);
                file.Flush(flushToDisk: true);
            }
            File.Move(temporary, path, overwrite: true);
        }
        finally
        {
            File.Delete(temporary);
        }
    }

    /// <summary>For what must not be lost: without it a power cut brings the old file back, although the new one is on the disk.</summary>
    internal static void SyncFolderOf(string path)
    {
        using SafeFileHandle folder = OpenFolder(Path.GetDirectoryName(path)!);
        if (!folder.IsInvalid) RandomAccess.FlushToDisk(folder);
    }

    /// <summary>
    /// The platform opens no folders. Programs that this one starts must not inherit the handle: they would hold the folder for as long as they run.
    /// </summary>
    internal static SafeFileHandle OpenFolder(string folder)
    {
        const int closedInChildren = 0x80000;
        return new SafeFileHandle(Open(folder, closedInChildren), ownsHandle: true);
    }

    [LibraryImport("libc", EntryPoint = "open", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int Open(string path, int flags);
}
