using System.IO;
using System.Runtime.Versioning;

[assembly: SupportedOSPlatform("linux")]

namespace DevServer;

/// <summary>Files with which one could play as somebody else: only their owner may read them.</summary>
static class PrivateFile
{
    const UnixFileMode OwnerOnly = UnixFileMode.UserRead | UnixFileMode.UserWrite;

    /// <summary>Replaces the whole file, by way of a temporary one: also after a power cut there is the old file or the new one.</summary>
    internal static void Write(string path, byte[] content)
    {
        string fresh = path + ".tmp";
        File.Delete(fresh);
        using (var file = new FileStream(fresh, new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write, UnixCreateMode = OwnerOnly }))
        {
            file.Write(content);
            file.Flush(flushToDisk: true);
        }
        File.Move(fresh, path, true);
    }

    /// <summary>Reads the file, after taking away other users' right to do so.</summary>
    internal static byte[] Read(string path)
    {
        File.SetUnixFileMode(path, OwnerOnly);
        return File.ReadAllBytes(path);
    }
}
