using System;
using System.IO;
using System.IO.Compression;
using System.Threading.Tasks;
using Microsoft.AspNetCore.Http;

namespace DevServer;

/// <summary>
/// The files of published updates, which lie beside the game's package, and those of the package itself, whole or in parts. Only the end of an
/// address names the file: platform, region and version before it choose among builds, and here there is one.
/// </summary>
sealed class ContentFiles(string package)
{
    const string Root = "assets/";

    readonly string _published = Path.Combine(Path.GetDirectoryName(Path.GetFullPath(package))!, "published") + "/";

    internal Task Send(HttpContext context)
    {
        byte[]? file = Read((string?)context.Request.RouteValues["path"] ?? "");
        IResult answer = file == null ? Results.NotFound() : Results.Bytes(file, enableRangeProcessing: true);
        return answer.ExecuteAsync(context);
    }

    /// <summary>Reads a published file, else one of the package. The package is opened anew for each file, as a build may have replaced it meanwhile.</summary>
    internal byte[]? Read(string path)
    {
        using ZipArchive files = ZipFile.OpenRead(package);
        for (int start = 0; ; start++)
        {
            string place = Path.GetFullPath(path[start..], _published);
            if (place.StartsWith(_published, StringComparison.Ordinal) && File.Exists(place)) return File.ReadAllBytes(place);
            if (files.GetEntry(Root + path[start..]) is { Length: > 0 } entry)
            {
                using Stream stream = entry.Open();
                byte[] data = new byte[entry.Length];
                stream.ReadExactly(data);
                return data;
            }
            start = path.IndexOf('/', start);
            if (start < 0) return null;
        }
    }
}
