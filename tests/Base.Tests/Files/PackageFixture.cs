/*
 * Builds a zip archive at the engine's data path from pairs of name and content, while Write adds
 * files to the writable folder beside it. Both paths and the loader's settings are shared by the
 * whole process, so two fixtures must not be alive at once, and Dispose has to reset the static
 * state as well as delete the files.
 */
using System;
using System.IO;
using System.IO.Compression;
using System.Text;
using Engine;
using Morvek.Base;

/// <summary>An installed package and a copy of its data on the device of the tests; both are gone afterwards.</summary>
sealed class PackageFixture : IDisposable
{
    internal PackageFixture(params (string name, string content)[] entries)
    {
        TestHost.Get();
        Directory.CreateDirectory(Path.GetDirectoryName(Application.dataPath)!);
        using var zip = new ZipArchive(File.Create(Application.dataPath), ZipArchiveMode.Create);
        foreach ((string name, string content) in entries)
        {
            using Stream entry = zip.CreateEntry(name).Open();
            // Latin1 turns each character up to 255 into one byte, so a string can carry binary
            // content unchanged.
            entry.Write(Encoding.Latin1.GetBytes(content));
        }
    }

    /// <summary>Puts a file into the copy.</summary>
    internal static string Write(string path, string content)
    {
        string file = $"{ProjectPath.writableStreamingAssets}/{path}";
        FileUtils.CreateDirectory(file, true);
        File.WriteAllText(file, content, Encoding.Latin1);
        return file;
    }

    public void Dispose()
    {
        StreamingAssetsLoader._AndroidLoader?.Dispose();
        StreamingAssetsLoader._AndroidLoader = null;
        StreamingAssetsLoader.EnableFullCache = true;
        File.Delete(Application.dataPath);
        FileUtils.RemoveTree(ProjectPath.writableStreamingAssets, true);
        ProjectPath._hasAssetsTransferred = 0;
    }
}
