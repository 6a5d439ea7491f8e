using System;
using System.IO;
using Engine;
using Publisher;

if (args is not [var package, var updates, var key, var output])
{
    Console.Error.WriteLine("""
        Makes the files from which installed games update themselves.

        Publisher <base.apk> <updates folder> <key file> <output folder>

        The package is resource version 1. Each folder "N" among the updates holds the files that are new or different in version N; scripts are compiled.
        The output folder gets every version's files under names with their digests, a list of them for each platform, and the list of versions.
        """);
    return 2;
}

string work = Directory.CreateTempSubdirectory("publisher-").FullName;
TextWriter console = Console.Out;
try
{
    if (Publication.IsCurrent(package, updates, output)) return 0;
    Console.SetOut(TextWriter.Null);
    // The game's own code describes and compiles the files; it wants an engine around it.
    using var host = new HeadlessHost(new HostOptions { Profile = HostProfile.Load("linux") with { Root = work }, Modules = ["Morvek_Base", "Morvek_Core", "Morvek_Core.Extensions"] });
    host.Start();
    int latest = new Publication(package, updates, key, output).Write(work + "/data");
    console.WriteLine($"Resource versions up to {latest} are published");
    return 0;
}
catch (Exception fault) when (fault is IOException or UnauthorizedAccessException or FormatException or InvalidDataException)
{
    Console.Error.WriteLine($"error: {fault.Message}");
    return 1;
}
finally
{
    Directory.Delete(work, true);
}
