using System;
using System.IO;
using System.IO.Compression;
using Engine;

/// <summary>Puts the game's package where the device of a profile keeps it.</summary>
static class Installation
{
    /// <summary>Made by the content tool, beside the program.</summary>
    internal static string Package => Path.Combine(AppContext.BaseDirectory, "content", "base.apk");

    /// <summary>A phone reads the package itself; elsewhere the program has a folder with what is in it.</summary>
    internal static HostProfile Prepare(HostProfile profile)
    {
        if (profile.Root == "") profile = profile with { Root = DeviceFolder(profile) };
        // A device with an absolute path has a package of its own.
        if (Path.IsPathRooted(profile.DataPath) || !File.Exists(Package)) return profile;
        if (profile.Platform == RuntimePlatform.Android) return profile with { DataPath = Package };
        Unpack(Path.Combine(profile.Root, profile.DataPath));
        return profile;
    }

    /// <summary>Each game has its own.</summary>
    static string DeviceFolder(HostProfile profile) => Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.Create),
        profile.ProductName.ToLowerInvariant(), profile.Name);

    /// <summary>The folder carries the time of the package it was made from; it gets its name when it is whole.</summary>
    static void Unpack(string folder)
    {
        // A second game may start at the same time.
        using IDisposable turn = FolderTurn.Wait(Path.GetDirectoryName(folder)!);
        var version = File.GetLastWriteTimeUtc(Package);
        if (Directory.Exists(folder) && Directory.GetLastWriteTimeUtc(folder) == version) return;
        string unfinished = folder + ".tmp";
        if (Directory.Exists(unfinished)) Directory.Delete(unfinished, true);
        ZipFile.ExtractToDirectory(Package, unfinished);
        NamePlatform(Path.Combine(unfinished, "assets", "AssetsVersion.json"));
        // Else a power cut can leave the folder with its name, and empty files in it.
        foreach (string name in Directory.EnumerateFiles(unfinished, "*", SearchOption.AllDirectories))
        {
            using var file = File.OpenHandle(name);
            RandomAccess.FlushToDisk(file);
        }
        if (Directory.Exists(folder)) Directory.Delete(folder, true);
        string data = Path.Combine(unfinished, "assets");
        Directory.SetLastWriteTimeUtc(data, version);
        Directory.Move(data, folder);
        Directory.Delete(unfinished, true);
    }

    /// <summary>The package is that of a phone; the data in it is the same for all.</summary>
    static void NamePlatform(string versionFile)
    {
        if (!File.Exists(versionFile) || JsonNode.Parse(File.ReadAllText(versionFile)) is not { IsObject: true } version) return;
        version["platform"] = "StandaloneLinux64";
        File.WriteAllText(versionFile, version.ToString());
    }
}
