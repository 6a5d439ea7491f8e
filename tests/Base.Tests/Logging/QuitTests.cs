/*
 * Runs the program as a child process and checks that it exits with 0 and leaves its thousand
 * entries on disk in order.
 */
using System.IO;
using System.Linq;

public class QuitTests
{
    [Fact]
    public void Program_that_returns_ends_at_once_with_every_entry_on_disk()
    {
        using var program = new ChildProcess();
        Assert.Equal(0, program.Run("log and quit").ExitCode);

        string file = new DirectoryInfo(program.Root).GetFiles("default.txt", SearchOption.AllDirectories).Single().FullName;
        // Headers and blank lines do not parse as numbers and drop out.
        Assert.Equal(Enumerable.Range(0, 1000).Select(i => $"{i}"), File.ReadLines(file).Where(line => int.TryParse(line, out _)));
        string commandLine = File.ReadLines(Path.Combine(Path.GetDirectoryName(file)!, "LogCreateInfo.txt")).First();
        // The arguments after the option are masked.
        Assert.EndsWith($"Base.Tests.dll {ChildProcess.Option} *** ***", commandLine);
    }
}
