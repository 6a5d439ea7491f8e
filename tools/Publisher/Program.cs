/*
 * Publishes all versions through Publication, inside a headless engine that the game's code needs.
 * It returns 2 for wrong arguments, 1 for faults or a failed file operation, and 0 when the output
 * is complete or was current already.
 */
using System;
using System.IO;
using Engine;
using Publisher;

if (args is not [var packages, var key, var output])
{
    Console.Error.WriteLine("""
        Makes the files from which installed games update themselves.

        Publisher <packages> <key file> <output folder>

        The packages are those that the content tool made: base.apk is resource version 1, and updates/N.apk holds version N. The output folder gets every
        version's files under names with their digests, a list of them for each platform, the list of versions, and the latest list of game servers.
        Scripts of updates are compiled.
        """);
    return 2;
}

string work = Directory.CreateTempSubdirectory("publisher-").FullName;
// Kept because standard output is silenced below; only the final message goes to it, while faults
// go to the error stream.
TextWriter console = Console.Out;
try
{
    // Checked before the engine starts, so a run with nothing to do stays short.
    if (Publication.IsCurrent(packages, output)) return 0;
    Console.SetOut(TextWriter.Null);
    // The game's own code describes and compiles the files; it wants an engine around it.
    using var host = new HeadlessHost(new HostOptions
    {
        Profile = HostProfile.Load("linux") with { Root = work },
        Modules = ["Morvek_Base", "Morvek_Core", "Morvek_Core.Extensions"],
    });
    host.Start();
    var publication = new Publication(packages, key, output);
    int latest = publication.Write(work + "/data");
    foreach (string fault in publication.Faults) Console.Error.WriteLine(fault);
    if (publication.Faults.Count > 0) return 1;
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
    // Runs after the early returns too, and after the host, whose root this folder is, has been
    // disposed.
    Directory.Delete(work, true);
}
