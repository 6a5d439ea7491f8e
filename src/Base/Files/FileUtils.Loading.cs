using System;
using System.Threading;

namespace Morvek.Base;

// Tools hear of every file that the game reads.
partial class FileUtils
{
    static int _fileLoadEventDisable;

    public static event Action<string>? onFileLoad;

    /// <summary>Nobody is told while it is not 0.</summary>
    public static int fileLoadEventDisable
    {
        get => Volatile.Read(ref _fileLoadEventDisable);
        set => Volatile.Write(ref _fileLoadEventDisable, value);
    }

    /// <summary>Calls nest: each true needs its false.</summary>
    public static void DisableFileLoadEvent(bool disable) => Interlocked.Add(ref _fileLoadEventDisable, disable ? 1 : -1);

    public static void SendFileLoadEvent(string filePath)
    {
        if (fileLoadEventDisable == 0) Utils.PCall(onFileLoad, filePath);
    }
}
