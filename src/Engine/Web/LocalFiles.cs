using System;
using System.IO;

namespace Engine;

/// <summary>Answers addresses of files, and of entries in zip files such as the installed package.</summary>
static class LocalFiles
{
    const string FileScheme = "file://", PackageScheme = "jar:file://";

    /// <summary>Null when the address is no local one. What follows the scheme is the plain path, nothing in it is escaped.</summary>
    internal static WebAnswer? Open(string url)
    {
        if (url.StartsWith(PackageScheme, StringComparison.OrdinalIgnoreCase)) return OpenEntry(url[PackageScheme.Length..]);
        if (url.StartsWith(FileScheme, StringComparison.OrdinalIgnoreCase)) return OpenFile(url[FileScheme.Length..]);
        return null;
    }

    static WebAnswer OpenFile(string path)
    {
        if (!File.Exists(path)) return NotFound($"there is no file '{path}'");
        var file = File.OpenRead(path);
        return new WebAnswer(200, "OK", file, file.Length, file);
    }

    static WebAnswer OpenEntry(string path)
    {
        int mark = FindEndOfPackage(path);
        if (mark < 0) return NotFound($"there is no package '{path}'");
        var package = ZipPackage.Open(path[..mark]);
        if (package.Find(path[(mark + 2)..]) is { } entry) return new WebAnswer(200, "OK", entry.Open(), entry.Size, package);
        package.Dispose();
        return NotFound($"the package holds no '{path[(mark + 2)..]}'");
    }

    /// <summary>Folders may end in the mark too: what is before it has to be a file. -1 when there is none.</summary>
    static int FindEndOfPackage(string path)
    {
        int mark = path.IndexOf("!/", StringComparison.Ordinal);
        while (mark >= 0 && !File.Exists(path[..mark])) mark = path.IndexOf("!/", mark + 1, StringComparison.Ordinal);
        return mark;
    }

    static WebAnswer NotFound(string reason) => new(404, $"Not Found: {reason}", Stream.Null, 0, Stream.Null);
}
