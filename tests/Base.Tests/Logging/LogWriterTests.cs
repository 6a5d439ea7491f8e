/*
 * Exercises the way of entries from the logging threads to the files on disk. An entry goes to the
 * file of its group, and Flush brings what is waiting to disk, so the tests flush before they
 * read. Most tests log to a group of their own and read it back with Messages. A folder created
 * under a file's path makes opening that file fail, which is how write errors are brought about.
 */
using System;
using System.IO;
using System.Linq;
using System.Threading;
using Morvek.Base;

public sealed class LogWriterTests : IDisposable
{
    readonly LogFile _log;

    public LogWriterTests()
    {
        TestHost.Get();
        _log = new LogFile();
        UDebug.enabled = false;   // or the console gets all entries as well
    }

    public void Dispose()
    {
        UDebug.enabled = true;
        _log.Dispose();
    }

    /// <summary>
    /// Takes the second of every three lines, which holds as long as a message has no line break;
    /// one would shift all lines after it.
    /// </summary>
    string[] Messages(string group)
    {
        _log.Flush();
        // Header, text, blank line.
        return File.ReadAllLines(LogFile.GetLogFilePath(group)).Where((_, line) => line % 3 == 1).ToArray();
    }

    [Fact]
    public void Nothing_is_lost_when_several_threads_log_at_once()
    {
        const int Threads = 8, Entries = 20_000;
        Thread[] threads = [.. Enumerable.Range(0, Threads).Select(number => new Thread(() =>
        {
            for (int i = 0; i < Entries; i++) _log.GLog("crowd", "{0} {1}", number, i);
        }))];
        foreach (Thread thread in threads) thread.Start();
        foreach (Thread thread in threads) thread.Join();

        // A lookup keeps the order of its elements, so the check below covers the order within
        // each thread. The order between threads is left open.
        ILookup<string, string> byThread = Messages("crowd").Select(line => line.Split(' ')).ToLookup(parts => parts[0], parts => parts[1]);
        // Needed because Assert.All passes on an empty collection.
        Assert.Equal(Threads, byThread.Count);
        Assert.All(byThread, entries => Assert.Equal(Enumerable.Range(0, Entries).Select(i => i.ToString()), entries));
    }

    /// <summary>They take more memory than may wait for a file that cannot be written.</summary>
    [Fact]
    public void A_burst_of_long_entries_is_written_whole()
    {
        const int Threads = 16, Entries = 30;
        // 17,408 characters, times 16 threads and 30 entries, make 8,355,840 characters in all.
        string filler = new('x', 17 << 10);
        using var start = new Barrier(Threads);
        Thread[] threads = [.. Enumerable.Range(0, Threads).Select(_ => new Thread(() =>
        {
            start.SignalAndWait();
            for (int i = 0; i < Entries; i++) _log.GLog("burst", filler);
        }))];
        foreach (Thread thread in threads) thread.Start();
        foreach (Thread thread in threads) thread.Join();
        Assert.All(Messages("burst"), message => Assert.Equal(filler.Length, message.Length));
        Assert.Equal(Threads * Entries, Messages("burst").Length);
    }

    [Fact]
    public void Writer_that_meets_an_error_goes_on()
    {
        string path = LogFile.GetLogFilePath("blocked");
        Directory.CreateDirectory(path);
        _log.GLog("blocked", "first");
        // Flush has to return even though "first" cannot be written yet.
        _log.Flush();
        _log.GLog("other", "written meanwhile");
        Assert.Equal(["written meanwhile"], Messages("other"));

        Directory.Delete(path);
        _log.GLog("blocked", "second");
        // "first" was kept through the failure and is written ahead of "second" once the path is
        // free.
        Assert.Equal(["first", "second"], Messages("blocked"));
    }

    [Fact]
    public void File_that_never_opens_drops_the_oldest_entries_and_tells_so()
    {
        string path = LogFile.GetLogFilePath("full");
        Directory.CreateDirectory(path);
        // 262,144 characters, so the 40 entries come to more than 10 million.
        string filler = new('x', 256 << 10);
        for (int i = 0; i < 40; i++) _log.GLog("full", "{0}{1}", i, filler);
        // The path must be free before Messages flushes, or the entries that were kept could not
        // be written either.
        Directory.Delete(path);

        string[] messages = Messages("full");
        Assert.Matches("^[0-9]+ entries are missing here", messages[0]);
        // The notice takes one message itself, hence the minus one. With 10 entries dropped, 30
        // remain and the sum is 10 + 31 - 1 = 40.
        Assert.Equal(40, int.Parse(messages[0].Split(' ')[0]) + messages.Length - 1);
        Assert.StartsWith("39x", messages[^1]);
    }

    [Fact]
    public void Entries_of_any_length_are_there()
    {
        // Longer by itself than the whole burst above, yet neither dropped nor cut.
        _log.GLog("huge", new string('x', 9_000_000));
        _log.GLog("huge", "{0,4} of {1}", 7, 8);
        string[] messages = Messages("huge");
        Assert.Equal((9_000_000, "   7 of 8"), (messages[0].Length, messages[1]));
    }

    [Fact]
    public void File_starts_over_after_its_first_part()
    {
        // Twelve entries of a million letters, from 'a' to 'l'. The twelfth no longer fits and is
        // written from offset 1,048,576 on, over older entries.
        for (int i = 0; i < 12; i++) RunOnWorker(() => _log.GLog("long", new string((char)('a' + i), 1_000_000)));
        _log.Flush();

        byte[] file = File.ReadAllBytes(LogFile.GetLogFilePath("long"));
        // ASCII gives one character per byte, so positions in the text are offsets in the file.
        string text = System.Text.Encoding.ASCII.GetString(file);
        const string Notice = ">>> Log file out of range!";
        // An entry takes 27 bytes of header, 1,000,000 letters and 2 line breaks. Eleven of them
        // and a byte order mark of 3 bytes make 11,000,322.
        Assert.InRange(file.Length, 11_000_322, 11_000_500);
        Assert.Equal(text.IndexOf(Notice), text.LastIndexOf(Notice));
        Assert.InRange(text.IndexOf('l', 1_048_576), 1_048_576, 1_048_876);
        // The first part stays as it was: 'a' ends shortly after 1,000,000, so this last byte
        // before the restart still belongs to 'b'.
        Assert.Equal('b', text[1_048_575]);

        _log.GLog("long", "the newest");
        _log.Flush();
        text = File.ReadAllText(LogFile.GetLogFilePath("long"));
        const string End = ">>> The log ends here.";
        // The mark follows the newest entry, whose text is 10 characters long, hence the lower
        // bound. It moves along with each write, so one is found.
        Assert.InRange(text.IndexOf(End) - text.IndexOf("the newest"), 10, 50);
        Assert.Equal(text.IndexOf(End), text.LastIndexOf(End));
    }

    /// <summary>
    /// Logs off the main thread, since a frame number in the header would make the sizes checked
    /// above vary. Join keeps the entries in order.
    /// </summary>
    static void RunOnWorker(Action action)
    {
        var thread = new Thread(() => action());
        thread.Start();
        thread.Join();
    }

    /// <summary>
    /// Slashes become underscores. Dots may stay within a longer name, but a name of just ".." is
    /// replaced, since it would mean the parent folder.
    /// </summary>
    [Theory]
    [InlineData("../../x", ".._.._x")]
    [InlineData("a/b", "a_b")]
    [InlineData("..", "__")]
    [InlineData("Net-1_b.c", "Net-1_b.c")]
    public void Group_never_leaves_the_folder_of_the_run(string group, string file)
    {
        _log.GLog(group, "inside");
        _log.Flush();

        string path = LogFile.GetLogFilePath(group);
        Assert.Equal($"{Path.GetDirectoryName(LogFile.GetLogFilePath())}/{file}.txt", path);
        Assert.Contains("inside", File.ReadAllText(path));
    }

    [Fact]
    public void Paused_entries_wait_and_the_end_writes_them()
    {
        const int Rounds = 100;
        var file = new FileInfo(LogFile.GetLogFilePath("paused"));
        for (int i = 0; i < Rounds; i++)
        {
            _log.Pause(false);
            _log.GLog("paused", "before");
            // The writer wakes and works meanwhile; each round stops it in another place.
            Thread.SpinWait(50 * i);
            // Pause(true) must not return while the writer is still at work, or the file would
            // grow after its size is taken below.
            _log.Pause(true);
            _log.GLog("paused", "while paused");
            // FileInfo caches what it has read, so the size is stale without Refresh.
            file.Refresh();
            long size = file.Exists ? file.Length : 0;
            Thread.Sleep(1);
            file.Refresh();
            Assert.Equal(size, file.Exists ? file.Length : 0);
        }

        // Exit writes what waits although the log is paused; what is logged afterwards is dropped.
        _log.Exit();
        _log.GLog("paused", "too late");
        Assert.Equal(Enumerable.Range(0, 2 * Rounds).Select(i => i % 2 == 0 ? "before" : "while paused"), Messages("paused"));
    }

    [Fact]
    public void Closed_file_is_continued()
    {
        _log.GLog("closed", "before");
        _log.Flush();
        // The next entry opens the file again and appends to it.
        _log.CloseStreams();
        _log.GLog("closed", "after");
        Assert.Equal(["before", "after"], Messages("closed"));
    }

    [Fact]
    public void Only_runs_that_are_too_old_and_unused_are_deleted()
    {
        // Makes the folder of a run that began hoursAgo, with one file last changed
        // changedHoursAgo.
        string Run(double hoursAgo, double changedHoursAgo, string name = "default.txt")
        {
            string folder = $"{LogFile.ROOT}/old/{DateTime.Now.AddHours(-hoursAgo):yyyy-MM-dd HH-mm-ss (ffff)}";
            Directory.CreateDirectory(folder);
            File.WriteAllText($"{folder}/{name}", "");
            File.SetLastWriteTime($"{folder}/{name}", DateTime.Now.AddHours(-changedHoursAgo));
            return folder;
        }
        const double Limit = LogFile.HowLongForStoreLogInHours;
        // A run goes when both its start and its last change are past the limit. used began long
        // ago but changed an hour ago, and the name of foreign lacks the time of day, so both
        // stay.
        string young = Run(Limit - 0.1, Limit - 0.1), old = Run(Limit + 0.1, Limit + 0.1), used = Run(2 * Limit, 1), foreign = $"{LogFile.ROOT}/old/2001-01-01";
        Directory.CreateDirectory(foreign);

        LogFile.ClearOldLogs();

        Assert.Equal([true, false, true, true], new[] { young, old, used, foreign }.Select(Directory.Exists));
    }
}
