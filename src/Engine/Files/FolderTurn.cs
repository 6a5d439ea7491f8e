using System;
using System.IO;
using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Engine;

/// <summary>
/// Games that run in the same folder take turns in what they may not do at once. A turn ends when it is disposed of, or when its process ends, however that
/// happens. Who has a turn must not wait for another one in the same folder.
/// </summary>
public static partial class FolderTurn
{
    const int Exclusive = 2, WithoutWaiting = 4, IsTaken = 11;

    /// <summary>For what takes no more than moments, as everybody else stands still meanwhile. The folder is made if need be.</summary>
    public static IDisposable Wait(string folder) => Take(folder, Exclusive)!;

    /// <summary>Null while another game has its turn.</summary>
    public static IDisposable? Try(string folder) => Take(folder, Exclusive | WithoutWaiting);

    static SafeFileHandle? Take(string folder, int operation)
    {
        try
        {
            Directory.CreateDirectory(folder);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // Whoever writes there next will say what is wrong.
        }
        SafeFileHandle handle = AtomicFile.OpenFolder(folder);
        // Without the folder, or on a disk that knows no turns, the game goes on all the same.
        if (handle.IsInvalid || Lock(handle, operation) == 0 || Marshal.GetLastPInvokeError() != IsTaken) return handle;
        handle.Dispose();
        return null;
    }

    [LibraryImport("libc", EntryPoint = "flock", SetLastError = true)]
    private static partial int Lock(SafeFileHandle folder, int operation);
}
