/*
 * Checks how ThreadGuard judges silence across a pause and what repeated reports of a hang write
 * to the log, by calling it directly.
 */
using System.Linq;
using Morvek.Base;

namespace Morvek.Tests.Threads;

public class ThreadGuardTests
{
    [Fact]
    public void A_game_that_comes_back_has_the_full_time_for_its_next_sign_of_life()
    {
        // Without an object it has no thread of its own.
        var guard = new ThreadGuard();
        Assert.True(guard.IsStuck(0));
        guard.OnApplicationPause(true);
        guard.IsStuck(0);
        Assert.False(guard.IsStuck(0));
        guard.OnApplicationPause(false);
        // With a limit of 0 a repeated check means stuck, but the first one after resuming starts
        // afresh.
        Assert.False(guard.IsStuck(0));
        Assert.True(guard.IsStuck(0));
    }

    [Fact]
    public void From_its_third_report_on_a_hang_is_told_with_the_code_that_runs()
    {
        using var log = new LogNotes();
        using var region = new FunctionCallStackScope("endless search");
        for (int count = 1; count <= 3; count++) ThreadGuard.ReportStuck(count);
        // Three reports make four entries; the last one names the open scope.
        Assert.Equal(4, log.Entries.Count);
        Assert.Contains("endless search", log.Messages.Last());
    }
}
