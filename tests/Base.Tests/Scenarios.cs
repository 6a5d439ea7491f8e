/*
 * Runs one named scenario in a child process, against a headless host rooted in a given folder.
 * Run keeps the real output for the answers and silences the console before the host starts, then
 * picks the profile and the scenario. Some scenarios depend on how the process ends: one returns
 * right after logging, another writes until it is killed and reports on the next run what was
 * left.
 */
using System;
using System.IO;
using System.IO.Compression;
using System.Linq;
using Engine;
using Morvek.Base;

/// <summary>What a child process does; its output holds only its answers.</summary>
static class Scenarios
{
    const int FileSize = 4 << 20;

    static TextWriter s_answers = TextWriter.Null;

    internal static int Run(string name, string root)
    {
        s_answers = Console.Out;
        Console.SetOut(TextWriter.Null);
        HostProfile profile = name == "desktop" ? HostProfile.Load("linux") : HostProfile.SimulatedAndroid;
        if (name == "unknown device") profile = profile with { Platform = (RuntimePlatform)99 };
        new HeadlessHost(new HostOptions { Profile = profile with { Root = root }, Modules = ["Morvek_Base"] }).Start();
        switch (name)
        {
            case "log and quit": LogAndQuit(); break;
            case "write": WriteForEver(root); break;
            case "desktop": ReadInstalledFile(); break;
            case "unknown device": s_answers.WriteLine($"{EngineUtils.buildPlatform} {EngineUtils.buildPlatformGroup}"); break;
        }
        return 0;
    }

    /// <summary>Without a word to the logger that this is the end.</summary>
    static void LogAndQuit()
    {
        // No flush or shutdown follows, so lines the logger still holds depend on what it does
        // when the process exits.
        for (int i = 0; i < 1000; i++) ULogFile.Shared.instance.Log("{0}", i);
    }

    /// <summary>Tells what the run before has left, then writes until it is killed.</summary>
    static void WriteForEver(string root)
    {
        string file = $"{root}/data.bin";
        byte[] left = File.Exists(file) ? File.ReadAllBytes(file) : new byte[FileSize];
        int number = LocalPrefs.GetInt("first");
        // This must be read before anything is written. A save cut short would show as two
        // different numbers, and a half-replaced file as a wrong length or a mix of bytes. Without
        // a file, the array of zeros counts as whole.
        s_answers.WriteLine($"{number} {LocalPrefs.GetInt("last")} {left.Length == FileSize && !left.AsSpan().ContainsAnyExcept(left[0])}");
        string[] archives = [.. Enumerable.Range(1, 2).Select(content => MakeArchive($"{root}/{content}.zip", (byte)content))];
        for (bool isFirst = true; ; isFirst = false)
        {
            LocalPrefs.SetInt("first", ++number);
            // These 262144 characters lie between the two numbers, so that a save takes longer and
            // is more likely to be interrupted between them.
            LocalPrefs.SetString("filler", new string('x', FileSize / 16));
            LocalPrefs.SetInt("last", number);
            LocalPrefs.Save();
            // Odd numbers extract the file of twos and even ones that of ones, so each round
            // changes every byte.
            FileUtils.ExtractZipFile(archives[number % 2], root, new FileUtils.ExtractZipArgs());
            // Said once, after a full round, when both the preferences and the file exist.
            if (isFirst) s_answers.WriteLine("written");
        }
    }

    static string MakeArchive(string path, byte content)
    {
        using ZipArchive archive = new(File.Create(path), ZipArchiveMode.Create);
        using Stream entry = archive.CreateEntry("data.bin", CompressionLevel.Fastest).Open();
        // The entry is closed before the archive, as usings end in reverse order; the archive then
        // writes its directory and closes the file.
        entry.Write(Enumerable.Repeat(content, FileSize).ToArray());
        return path;
    }

    static void ReadInstalledFile()
    {
        Directory.CreateDirectory($"{Application.dataPath}/Config");
        File.WriteAllText($"{Application.dataPath}/Config/a.json", "B");
        bool builtin = false;
        // The path has a backslash although the file was written with slashes, so the loader has
        // to accept both.
        string text = StreamingAssetsLoader.LoadText(@"Config\a.json", ref builtin, out StreamingAssetsLoader.AssetLocation location);
        s_answers.WriteLine($"{text} {builtin} {location.type} {location.isFile} {EngineUtils.buildPlatform}");
    }
}
