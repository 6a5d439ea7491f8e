using System;
using System.IO;

namespace Content;

static class Output
{
    /// <summary>Writes beside the file first: a build that is stopped leaves the old file or the new one.</summary>
    internal static void Replace(string file, Action<Stream> write)
    {
        string fresh = file + ".tmp";
        using (var stream = File.Create(fresh))
        {
            write(stream);
            stream.Flush(true);
        }
        File.Move(fresh, file, true);
    }
}
