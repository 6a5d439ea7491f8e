/*
 * Measures three loggers under the same load from four lasting worker threads. Before each
 * iteration an Open method prepares a fresh log and stores in _finish how to flush it. The
 * benchmark hands its log call to OnAllThreads, which lets the workers run through the gate and
 * waits for them. Afterwards CheckThatNothingIsLost flushes, counts the entries and deletes the
 * file.
 */
using System;
using System.IO;
using System.Linq;
using System.Threading;
using BenchmarkDotNet.Attributes;
using Microsoft.Extensions.Logging;
using Morvek.Base;
using NLog.Config;
using NLog.Targets;
using NLog.Targets.Wrappers;
using ZLogger;

namespace Bench;

/// <summary>What a log call costs the caller when four threads log at once. Every entry must be in the file afterwards.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job", "InvocationCount", "UnrollFactor")]
[WarmupCount(60), IterationCount(30)]
public class LogCalls
{
    const int Threads = 4, Calls = 20_000;

    readonly string _folder = Directory.CreateTempSubdirectory("bench-log-").FullName;
    /// <summary>
    /// One place for each worker and one for the thread that runs the benchmark.
    /// </summary>
    readonly Barrier _gate = new(Threads + 1);
    Action<LogCalls, int, int>? _call;
    int _run;
    Action? _finish;
    ILoggerFactory? _zFactory;
    ILogger? _zLogger;
    NLog.LogFactory? _nFactory;
    NLog.Logger? _nLogger;
    string _group = "";

    string OtherFile => $"{_folder}/{_run}.log";

    [GlobalSetup]
    public void Start()
    {
        TestHost.Get();
        for (int number = 0; number < Threads; number++)
        {
            // A copy, because the lambda would otherwise share the loop's variable, which goes on
            // changing.
            int thread = number;
            // Work never returns, so only background threads let the process end.
            new Thread(() => Work(thread)) { IsBackground = true }.Start();
        }
    }

    [GlobalCleanup]
    public void DeleteFiles() => Directory.Delete(_folder, true);

    [IterationSetup(Target = nameof(Ours))]
    public void OpenOurs()
    {
        _group = $"run{_run++}";
        // Gets the first write over before the measurement; without the word "hits" it is not
        // counted later.
        ULogFile.sharedInstance.GLog(_group, "first");
        _finish = ULogFile.sharedInstance.Flush;
    }

    [IterationSetup(Target = nameof(ZLogger))]
    public void OpenZLogger()
    {
        // Raised before OtherFile is used, as the path is made from it on every access and must
        // stay the same until the check.
        _run++;
        _zFactory = LoggerFactory.Create(logging => logging.AddZLoggerFile(OtherFile, options => options.UsePlainTextFormatter(
            text => text.SetPrefixFormatter($"<{0}>: ", (in MessageTemplate template, in LogInfo info) => template.Format(info.Timestamp)))));
        _zLogger = _zFactory.CreateLogger("bench");
        _zLogger.ZLogInformation($"first");
        _finish = _zFactory.Dispose;
    }

    [IterationSetup(Target = nameof(NLog))]
    public void OpenNLog()
    {
        _run++;
        _nFactory = new NLog.LogFactory();
        var file = new FileTarget("file") { FileName = OtherFile, Layout = "<${longdate}>: ${message}", KeepFileOpen = true, AutoFlush = false };
        var configuration = new LoggingConfiguration();
        // Grow enlarges the queue when 10,000 entries are waiting, where other settings would drop
        // some or hold up the caller.
        configuration.AddRuleForAllLevels(new AsyncTargetWrapper(file, 10_000, AsyncTargetWrapperOverflowAction.Grow));
        _nFactory.Configuration = configuration;
        _nLogger = _nFactory.GetLogger("bench");
        _nLogger.Info("first");
        _finish = _nFactory.Shutdown;
    }

    [IterationCleanup]
    public void CheckThatNothingIsLost()
    {
        _finish!();
        // The target of the delegate tells whose iteration this was, since the cleanup serves all
        // three loggers.
        string file = _finish.Target is LogFile ? LogFile.GetLogFilePath(_group) : OtherFile;
        int written = File.ReadLines(file).Count(line => line.Contains("hits"));
        if (written != Threads * Calls) throw new InvalidOperationException($"{Threads * Calls - written} entries are missing in {file}");
        File.Delete(file);
    }

    /// <summary>
    /// The time of a round is divided by all 80,000 entries, though four threads share them. If a
    /// round takes 8 ms, 100 ns are reported, while each thread spent 400 ns per call.
    /// </summary>
    [Benchmark(Baseline = true, OperationsPerInvoke = Threads * Calls)]
    public void Ours() => OnAllThreads(static (bench, thread, i) =>
        ULogFile.Shared.instance.GLog(bench._group, "player {0} hits {1} for {2:f2}", thread, i, i * 0.5f));

    [Benchmark(OperationsPerInvoke = Threads * Calls)]
    public void ZLogger() => OnAllThreads(static (bench, thread, i) =>
        bench._zLogger!.ZLogInformation($"player {thread} hits {i} for {i * 0.5f:f2}"));

    [Benchmark(OperationsPerInvoke = Threads * Calls)]
    public void NLog() => OnAllThreads(static (bench, thread, i) =>
        bench._nLogger!.Info("player {0} hits {1} for {2:f2}", thread, i, i * 0.5f));

    void OnAllThreads(Action<LogCalls, int, int> call)
    {
        // Set before the gate opens, so the workers see the new call.
        _call = call;
        _gate.SignalAndWait();
        // The second meeting comes when every worker is done, which keeps the rounds apart.
        _gate.SignalAndWait();
    }

    void Work(int thread)
    {
        while (true)
        {
            _gate.SignalAndWait();
            for (int i = 0; i < Calls; i++) _call!(this, thread, i);
            _gate.SignalAndWait();
        }
    }
}
