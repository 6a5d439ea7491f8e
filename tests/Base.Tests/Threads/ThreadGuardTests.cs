using System.Linq;
using Morvek.Base;

namespace Morvek.Tests.Threads;

public class ThreadGuardTests
{
    [Fact]
    public void FromItsThirdReportOnAHangIsToldWithTheCodeThatRuns()
    {
        using var log = new LogNotes();
        using var region = new FunctionCallStackScope("endless search");
        for (int count = 1; count <= 3; count++) ThreadGuard.ReportStuck(count);
        Assert.Equal(4, log.Entries.Count);
        Assert.Contains("endless search", log.Messages.Last());
    }
}
