using System;
using System.Diagnostics;
using System.IO;
using System.Linq;

public class QuitTests
{
    [Fact]
    public void ProgramThatReturnsEndsAtOnceWithEveryEntryOnDisk()
    {
        DirectoryInfo root = Directory.CreateTempSubdirectory("log-and-quit-");
        using Process program = Process.Start(new ProcessStartInfo("dotnet", [Path.Combine(AppContext.BaseDirectory, "LogAndQuit.dll"), root.FullName]) { RedirectStandardOutput = true })!;
        program.StandardOutput.ReadToEnd();
        // Most of this is the start.
        bool ended = program.WaitForExit(TimeSpan.FromSeconds(10));
        if (!ended) program.Kill();

        Assert.True(ended);
        string file = root.GetFiles("default.txt", SearchOption.AllDirectories).Single().FullName;
        Assert.Equal(Enumerable.Range(0, 1000).Select(i => $"{i}"), File.ReadLines(file).Where(line => int.TryParse(line, out _)));
        string commandLine = File.ReadLines(Path.Combine(Path.GetDirectoryName(file)!, "LogCreateInfo.txt")).First();
        Assert.EndsWith("LogAndQuit.dll ***", commandLine);
        root.Delete(true);
    }
}
