using System;
using System.Diagnostics;
using System.IO;
using Content;

CodeModules? code = null;
if (args is [.. var others, "--code", var codeFolder, "--key", var keyFile]) (args, code) = (others, new CodeModules(codeFolder, keyFile));
if (args is not ["build", _, .., _] || args.Length < 3)
{
    Console.Error.WriteLine("""
        Packs content for the engine.

        Content build <source folder>.. <output folder> [--code <folder> --key <file>]

        Several source folders count as one tree. The output folder gets base.apk, and keeps what was packed so that the next build is quick.
        With a folder of code modules, those that the settings name go into the package, signed with the key, which is made when it is missing.
        """);
    return 2;
}

var watch = Stopwatch.StartNew();
try
{
    bool changed = new ContentBuild(args[1..^1], args[^1], code).Run();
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
return 1;
