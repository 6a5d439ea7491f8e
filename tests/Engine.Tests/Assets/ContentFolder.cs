using System;
using System.IO;
using System.IO.Compression;
using Content;

namespace Engine.Tests;

/// <summary>Sources in a temporary folder, built with the content tool.</summary>
sealed class ContentFolder : IDisposable
{
    readonly string _folder = Directory.CreateTempSubdirectory("content-").FullName;

    internal string Package => $"{_folder}/out/base.apk";

    internal string Update(int version) => $"{_folder}/out/updates/{version}.apk";

    public void Dispose() => Directory.Delete(_folder, true);

    internal string Source(string path) => $"{_folder}/in/{path}";

    internal void Write(string path, string content) => Write(path, System.Text.Encoding.UTF8.GetBytes(content));

    internal void Write(string path, byte[] content)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Source(path))!);
        File.WriteAllBytes(Source(path), content);
    }

    /// <summary>An uncompressed picture; the colours are given from the top left.</summary>
    internal void WritePicture(string path, int width, params Color32[] pixels)
    {
        var file = new MemoryStream();
        file.Write([0, 0, 2, 0, 0, 0, 0, 0, 0, 0, 0, 0, (byte)width, 0, (byte)(pixels.Length / width), 0, 32, 0x28]);
        foreach (var color in pixels) file.Write([color.b, color.g, color.r, color.a]);
        Write(path, file.ToArray());
    }

    internal bool Build() => new ContentBuild([$"{_folder}/in"], $"{_folder}/out").Run();

    internal void DeleteOutput() => Directory.Delete($"{_folder}/out", true);

    /// <summary>Builds, and opens the bundle of built-in assets in the package like any other.</summary>
    internal AssetBundle BuildAndOpen()
    {
        Build();
        return AssetBundle.LoadFromFile(Package, BuiltinOffset)!;
    }

    /// <summary>Where the bundle of built-in assets begins in the package.</summary>
    internal long BuiltinOffset
    {
        get
        {
            using var zip = ZipPackage.Open(Package);
            return zip.Find("assets/" + BuiltinAssets.FileName)!.FindData();
        }
    }

    internal string ReadEntry(string name, byte[]? package = null)
    {
        using var zip = new ZipArchive(new MemoryStream(package ?? File.ReadAllBytes(Package)));
        using var reader = new StreamReader(zip.GetEntry(name)!.Open());
        return reader.ReadToEnd();
    }
}
