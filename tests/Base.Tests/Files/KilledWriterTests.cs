/*
 * Lets a child process write and kills it less than 250 ms after its first line of output, eight
 * times over so that the kill falls at different moments. The line read from each run must hold
 * the same number twice and "True", and the number must grow between runs.
 */
using System;
using System.Threading;

public class KilledWriterTests
{
    [Fact]
    public void Process_that_is_killed_while_it_writes_leaves_the_old_files_or_the_new_ones()
    {
        using var writer = new ChildProcess();
        int before = 0;
        for (int run = 0; run < 8; run++)
        {
            string[] left = writer.Run("write", static process =>
            {
                process.StandardOutput.ReadLine();   // it has written once
                Thread.Sleep(Random.Shared.Next(0, 250));
                process.Kill();
            }).Lines[0].Split(' ');
            int number = int.Parse(left[0]);
            Assert.Equal((left[0], "True"), (left[1], left[2]));
            Assert.True(run == 0 || number > before, $"run {run} found {number} after {before}");
            before = number;
        }
    }
}
