/*
 * Gives a test a temporary folder, paths within it and helpers that fill it, and deletes it with
 * all its content at the end.
 */
using System;
using System.IO;
using System.IO.Compression;
using NativeCore;

namespace Launcher.Tests.NativeCore;

/// <summary>A folder of its own for each test, with the native library at hand.</summary>
sealed class NativeFolder : IDisposable
{
    /// <summary>
    /// Runs once, before the first folder is made, so tests make one even when they need no files.
    /// </summary>
    static NativeFolder() => CoreLibrary.Register();

    internal string Path { get; } = Directory.CreateTempSubdirectory("native-").FullName;

    internal string this[string name] => System.IO.Path.Combine(Path, name);

    internal string Write(string name, byte[] content)
    {
        File.WriteAllBytes(this[name], content);
        return this[name];
    }

    internal string WriteZip(string name, params (string Name, string Text)[] entries)
    {
        using var zip = ZipFile.Open(this[name], ZipArchiveMode.Create);
        foreach (var (entry, text) in entries)
        {
            using var writer = new StreamWriter(zip.CreateEntry(entry).Open());
            writer.Write(text);
        }
        // The archive is completed when zip is disposed of, which happens before the caller gets
        // the path.
        return this[name];
    }

    public void Dispose() => Directory.Delete(Path, recursive: true);
}
