using System.IO;

namespace NativeCore;

/// <summary>A file that appears under its name only when it is whole.</summary>
sealed class OutputFile : System.IDisposable
{
    readonly string _path, _temporary;

    internal OutputFile(string path)
    {
        // A second game may run in the same folder and write the same file.
        (_path, _temporary) = (path, $"{path}.{Path.GetRandomFileName()}.part");
        if (Path.GetDirectoryName(path) is { Length: > 0 } folder) Directory.CreateDirectory(folder);
        Stream = File.Create(_temporary);
    }

    internal FileStream Stream { get; }

    /// <param name="isDurable">Waits for the disk.</param>
    internal void Finish(bool isDurable = true)
    {
        Stream.Flush(isDurable);
        Stream.Dispose();
        File.Move(_temporary, _path, overwrite: true);
    }

    /// <summary>Leaves nothing behind of a file that was not finished.</summary>
    public void Dispose()
    {
        Stream.Dispose();
        File.Delete(_temporary);
    }
}
