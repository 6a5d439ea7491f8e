using System.IO;
using System.IO.Compression;
using Engine;

namespace Morvek.Tests;

/// <summary>What is installed on the device of these tests: a package with one script, there before anybody looks for it.</summary>
static class InstalledPackage
{
    internal const string Script = "installed.lua", Result = "from the installed package";

    [StartupHook(StartupPhase.ModulesLoaded, int.MinValue)]
    internal static void Install()
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Application.dataPath)!);
        using var zip = new ZipArchive(File.Create(Application.dataPath), ZipArchiveMode.Create);
        using var script = new StreamWriter(zip.CreateEntry("assets/LuaRoot/" + Script).Open());
        script.Write($"return '{Result}'");
    }
}
