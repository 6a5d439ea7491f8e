using System;

namespace Engine.Tests;

public sealed class MemoryLoadTests : IDisposable
{
    int _warnings;

    public MemoryLoadTests()
    {
        TestHost.Get();
        MemoryLoad.Take(0, 80);
        Application.lowMemory += Hear;
    }

    public void Dispose()
    {
        Application.lowMemory -= Hear;
        MemoryLoad.Take(0, 80);
    }

    void Hear() => _warnings++;

    [Fact]
    public void The_program_is_warned_once_for_each_time_that_memory_runs_out()
    {
        foreach (int load in (ReadOnlySpan<int>)[79, 80, 95, 60, 81]) MemoryLoad.Take(load, 80);
        Assert.Equal(2, _warnings);
    }
}
