/*
 * Checks the text, title and stack trace of single log entries. LogNotes joins the log hook and
 * collects what listeners get, while DefaultFileAfter returns what an action added to the default
 * file. Hook, sign and title labels are static, so Dispose puts them back after each test.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Threading;
using Morvek.Base;
using static Morvek.Base.ULogFile;
using LogType = Engine.LogType;

public sealed class LogEntryTests : IDisposable
{
    readonly LogFile _log;
    readonly LogNotes _notes = new();

    List<LogFile.EngineLogArgs> Seen => _notes.Entries;

    public LogEntryTests() => _log = Shared.instance;

    public void Dispose()
    {
        LogFile.ResetLogHook();
        SetSign(null, null);
        SetTitleFieldNames(null, null, null);
    }

    /// <summary>
    /// Notes the length of the file, runs the action on a thread of its own and returns the bytes
    /// added since. The first Flush is needed, or entries still waiting from before would count as
    /// new. A byte order mark shows up when the file was empty before, so it is trimmed.
    /// </summary>
    string DefaultFileAfter(Action action)
    {
        _log.Flush();
        string path = LogFile.GetLogFilePath();
        long before = File.Exists(path) ? new FileInfo(path).Length : 0;
        var thread = new Thread(() => action());
        thread.Start();
        thread.Join();
        _log.Flush();
        return Encoding.UTF8.GetString(File.ReadAllBytes(path).AsSpan((int)before)).TrimStart('\uFEFF');
    }

    [Fact]
    public void Entry_of_a_worker_has_time_title_tag_and_colour()
    {
        string text = DefaultFileAfter(() =>
        {
            using var title = Title("Net", ColorIndex.Red, owner: "Login", vital: true);
            // A stack trace would add lines to the entry and upset the exact list below.
            using var noStack = new EnableStackTraceScope(LogType.Warning, false);
            _log.GLogWarning("@Pool", "x={0}", 5);
        });

        string[] lines = text.Split('\n');
        // A worker's header has no frame number; the main thread's has one, as the next test
        // shows.
        Assert.Matches(@"^<\d{4}-\d\d-\d\d \d\d:\d\d:\d\d\.\d\d>: $", lines[0]);
        Assert.Equal(["[Net]{<Login>}", "[Pool] <color=#FF0000FF>x=5</color>", "", ""], lines[1..]);
        // The "@" keeps Pool as a tag in the text but gives it no file of its own.
        Assert.DoesNotContain(_log.GetCurrentLogFiles(), file => file.Key.Contains("Pool"));
        Assert.Equal("Net", Seen.Single().title?.type);
    }

    [Fact]
    public void Entry_of_the_main_thread_shows_the_frame()
    {
        Assert.Matches(@"^<[^>]+> \(frame:\d+\)\nhello\n$", LogFile.ToQualifiedLogText("hello"));
    }

    /// <summary>
    /// A bare title shares the line with the text, whereas owner, version or description push the
    /// text to the next line. A leading "@" is dropped, so "@" alone leaves just the space. The
    /// owner "&amp;" is replaced by the location of the sign, here "here".
    /// </summary>
    [Theory]
    [InlineData("Net", null, null, null, null, "[Net] text")]
    [InlineData("@Net", null, null, null, null, "[Net] text")]
    [InlineData("@", null, null, null, null, " text")]
    [InlineData("Net", "me", "1.2", "why", null, "[Net]{<me>(1.2)\"why\"}\ntext")]
    [InlineData("Net", null, null, null, "id7", "<a type=\"Net\" userdata=\"id7\"></a> text")]
    [InlineData("Net", "&", null, null, null, "[Net]{<here>}\ntext")]
    public void Title_stands_before_the_text(string type, string? owner, string? version, string? desc, string? userdata, string expected)
    {
        SetSign(null, new LogFile.LogSign { platform = "p", location = "here" });
        using (Title(type, owner: owner, version: version, desc: desc, userdata: userdata, vital: true)) _log.Log("text");

        Assert.Equal(expected + "\n\nsign = {\n    platform = \"p\"\n    location = \"here\"\n}\n", Seen.Single().message);
    }

    [Fact]
    public void Labels_take_the_place_of_brackets()
    {
        // The labels are passed as version, owner, description, but the title prints the owner
        // first.
        SetTitleFieldNames("version: ", "owner: ", "about: ");
        using (Title("T", owner: "me", version: "1", desc: "why", vital: true)) _log.Log("text");

        Assert.Equal("[T]{owner: me | version: 1 | about: [ why ]}\ntext", Seen.Single().message);
    }

    [Fact]
    public void Arguments_may_come_in_an_array()
    {
        _log.Log("{0} of {1}", new object[] { 1, "two" });
        Assert.Equal("1 of two", Seen.Single().message);
    }

    [Fact]
    public void Stack_begins_with_the_caller_and_stays_out_of_the_message()
    {
        _log.LogError("{0} of {1}", 1, 2);
        using (new EnableStackTraceScope(LogType.Error, false)) _log.LogError("quiet");
        // The exception is really thrown, because one that is merely constructed carries no stack
        // trace.
        try
        {
            throw new InvalidOperationException("thrown");
        }
        catch (InvalidOperationException e)
        {
            _log.LogException(e);
        }

        Assert.Equal(["1 of 2", "quiet", "System.InvalidOperationException: thrown"], Seen.Select(entry => entry.message));
        // The trace starts at this test method, so the frames of the log itself are left out.
        Assert.StartsWith($"Void {nameof(Stack_begins_with_the_caller_and_stays_out_of_the_message)}()(at ", Seen[0].stackTrace);
        Assert.Equal("", Seen[1].stackTrace);
        Assert.Contains(nameof(Stack_begins_with_the_caller_and_stays_out_of_the_message), Seen[2].stackTrace);
    }

    [Fact]
    public void What_does_not_fit_or_is_not_there_is_logged_all_the_same()
    {
        // Index 1 has no argument, so formatting fails and the format string itself is logged.
        _log.Log("{1}", 5);
        _log.Log("{0}", (object[]?)null);
        // The cast gives the null a type, so that the compiler can choose an overload.
        _log.Log((Version?)null);
        _log.LogException(null);
        Assert.Equal(["{1}", "{0}", "Null", "Null"], Seen.Select(entry => entry.message));
    }

    [Fact]
    public void Listener_that_fails_stops_neither_the_entry_nor_other_listeners()
    {
        // The order matters: the hook is emptied first, which also takes _notes off, so that the
        // failing listener stands before the one that must still be called.
        LogFile.ResetLogHook();
        LogFile.logHook += _ => throw new InvalidOperationException();
        using var after = new LogNotes();
        Assert.Contains("still written", DefaultFileAfter(() => _log.Log("still written")));
        Assert.Equal(["still written"], after.Messages);
    }

    [Fact]
    public void Listener_that_logs_at_every_entry_is_not_called_without_end()
    {
        LogFile.logHook += entry => _log.LogError($"heard {entry.message}");
        string text = DefaultFileAfter(() => _log.Log("entry"));
        Assert.Contains("heard entry", text);
        Assert.Contains("heard heard entry", Seen.ConvertAll(static entry => entry.message));
        // At least three are the entry, "heard entry" and "heard heard entry". The upper bound
        // shows that the nesting is cut off.
        Assert.InRange(Seen.Count, 3, 20);
    }
}
