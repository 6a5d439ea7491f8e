/*
 * Measures what it costs to resume many endless Lua loops once each, and what it costs when they
 * only sleep. Each benchmark has a setup of its own that fills either LuaTasker or the KeraLua
 * state with threads. The measured methods then drive those same threads again and again, so none
 * of them may ever finish.
 */
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using NativeLua;

namespace Bench;

/// <summary>One frame of 10,000 script threads, against bare coroutines. KeraLua binds Lua 5.4.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory), CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class ScriptThreads
{
    const int Threads = 10_000;

    readonly KeraLua.Lua _kera = new();
    readonly KeraLua.Lua[] _keraThreads = new KeraLua.Lua[Threads];

    void Start(string wait)
    {
        TestHost.Get();
        LuaTasker.Initialize();
        for (int i = 0; i < Threads; i++)
        {
            int id = 0;
            // The script gives up control only through the wait that is put into its loop.
            LuaTasker.RunString($"function main() local frames = 0 while true do frames = frames + 1 {wait} end end", ref id);
        }
    }

    [GlobalSetup(Target = nameof(Step))]
    public void StartBusy() => Start("yield()");

    [GlobalSetup(Target = nameof(Wait))]
    public void StartWaiting() => Start("sleep(1000000000)");

    [GlobalSetup(Target = nameof(KeraStep))]
    public void StartKera()
    {
        // Each NewThread leaves its thread on this stack, which Lua does not grow by itself. Lying
        // there also keeps the threads from being collected.
        _kera.CheckStack(Threads);
        for (int i = 0; i < Threads; i++)
        {
            _keraThreads[i] = _kera.NewThread();
            // Only loads the chunk: the first Resume starts it, and later ones go on after the
            // yield.
            _keraThreads[i].LoadString("local frames = 0 while true do frames = frames + 1 coroutine.yield() end");
        }
    }

    [GlobalCleanup]
    public void End() => LuaTasker.Uninitialize();

    [BenchmarkCategory("each goes on for a frame"), Benchmark(Description = "ours")]
    public void Step() => LuaTasker.Run(16);

    [BenchmarkCategory("each goes on for a frame"), Benchmark(Description = "KeraLua")]
    public void KeraStep()
    {
        foreach (KeraLua.Lua thread in _keraThreads) thread.Resume(_kera, 0, out _);
    }

    [BenchmarkCategory("each waits on"), Benchmark(Description = "ours")]
    public void Wait() => LuaTasker.Run(0);
}
