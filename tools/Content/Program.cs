/*
 * Turns the command line into one run of ContentBuild and reports the outcome to the calling
 * script. Arguments are settled first, then the build runs, with its notes on standard output and
 * failures on standard error. The exit code is 0 for a build or nothing to do, 1 for a failure, 2
 * for wrong usage.
 */
using System;
using System.Diagnostics;
using System.IO;
using Content;

CodeModules? code = null;
// The pair matches only as the last four arguments, in this order; it is cut off so that the
// output folder is last again.
if (args is [.. var others, "--code", var codeFolder, "--key", var keyFile]) (args, code) = (others, new CodeModules(codeFolder, keyFile));
if (args is not ["build", _, .., _] || args.Length < 3)
{
    Console.Error.WriteLine("""
        Packs content for the engine.

        Content build <source folder>.. <output folder> [--code <folder> --key <file>]

        Several source folders count as one tree, in which files of later folders replace those of earlier ones. The output folder gets base.apk, which
        is resource version 1, and updates/N.apk for each folder "Updates/N": that is laid over the others, and holds what is new or different in
        version N. The output folder also keeps what was packed, so that the next build is quick.
        With a folder of code modules, those that the settings name go into the package, signed with the key, which is made when it is missing. It also
        signs the list of game servers. A module in the folder "Code" of the sources, or of an update, takes the place of the one of its name. Their classes
        say what tables and components may hold.
        """);
    return 2;
}

var watch = Stopwatch.StartNew();
try
{
    // With "build a b out", the sources are a and b, in that order, and the output is out.
    var build = new ContentBuild(args[1..^1], args[^1], code);
    bool changed = build.Run();
    foreach (string note in build.Notes) Console.WriteLine(note);
    Console.WriteLine(changed ? $"Content built in {watch.Elapsed.TotalSeconds:0.0} s" : "Content is up to date");
    return 0;
}
catch (ContentException fault)
{
    Console.Error.WriteLine(fault.Message);
}
catch (Exception fault) when (fault is IOException or UnauthorizedAccessException)
{
    Console.Error.WriteLine($"error: {fault.Message}");
}
// Reached only from the two handlers above; exceptions of other kinds end the program unhandled.
return 1;
