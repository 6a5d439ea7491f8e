using System;
using System.Diagnostics;
using System.Linq;
using BenchmarkDotNet.Configs;
using BenchmarkDotNet.Diagnosers;
using BenchmarkDotNet.Jobs;
using BenchmarkDotNet.Running;
using BenchmarkDotNet.Toolchains.InProcess.Emit;

// A process runs one engine, and some measurements need one with a window: each class gets a process of its own.
const string Alone = "--alone";
string[] options = [.. args.Where(static option => option != Alone)];
if (options.Length == args.Length && !options.Contains("--list"))
{
    string[] classes = [.. Start([Alone, "--list", "flat", .. options], true).Split('\n', StringSplitOptions.RemoveEmptyEntries)
        .Where(static name => name.Contains('.') && !name.Contains(' ')).Select(static name => name[..name.LastIndexOf('.')]).Distinct()];
    if (classes.Length > 1)
    {
        // Each gets the other options too.
        var filter = options.SkipWhile(static option => option is not ("--filter" or "-f")).ToArray();
        string[] others = [.. options[..^filter.Length], .. filter.Skip(1).SkipWhile(static option => !option.StartsWith('-'))];
        foreach (string name in classes) Start([Alone, "--filter", name + ".*", .. others], false);
        return;
    }
}

// All measurements of a class in one process: nothing is built anew, and every figure of a table comes from the same run.
var job = Job.Default.WithToolchain(InProcessEmitToolchain.Instance).WithWarmupCount(5).WithIterationCount(9);
BenchmarkSwitcher.FromAssembly(typeof(Program).Assembly).Run(options, DefaultConfig.Instance.AddJob(job).AddDiagnoser(MemoryDiagnoser.Default));

static string Start(string[] options, bool isRead)
{
    using Process process = Process.Start(new ProcessStartInfo(Environment.ProcessPath!, options) { RedirectStandardOutput = isRead })!;
    string output = isRead ? process.StandardOutput.ReadToEnd() : "";
    process.WaitForExit();
    return output;
}
