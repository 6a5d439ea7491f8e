using System;
using System.Diagnostics;
using Content;

if (args is not ["build", _, .., _] || args.Length < 3)
{
    Console.Error.WriteLine("""
        Packs content for the engine.

        Content build <source folder>.. <output folder>

        Several source folders count as one tree. The output folder gets base.apk, and keeps what was packed so that the next build is quick.
        """);
    return 2;
}

var watch = Stopwatch.StartNew();
try
{
    bool changed = new ContentBuild(args[1..^1], args[^1]).Run();
    Console.WriteLine(changed ? $"Content built in {watch.Elapsed.TotalSeconds:0.0} s" : "Content is up to date");
    return 0;
}
catch (ContentException fault)
{
    Console.Error.WriteLine(fault.Message);
    return 1;
}
