/*
 * Runs the load-time validation while the log is collected, and passes only if nothing was logged.
 */
using Packages.com.morvek.core.extensions.Runtime.Base;

namespace Extensions.Tests.Validation;

public class RuntimeValidationTests
{
    [Fact]
    public void This_platform_lays_records_out_as_expected()
    {
        using var notes = new LogNotes();
        RuntimeValidationOnLoad.Run();
        Assert.Empty(notes.Messages);
    }
}
