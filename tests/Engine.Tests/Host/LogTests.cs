using System;
using System.Collections.Generic;
using System.IO;
using System.Threading;

namespace Engine.Tests.Host;

public class LogTests
{
    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void A_workers_message_is_heard_there_at_once_and_by_the_main_thread_in_the_next_frame()
    {
        var log = new List<string>();
        // Workers of earlier tests may still have something to say.
        void Note(string message, string line)
        {
            if (message == "x{1}") log.Add(line);
        }
        Application.LogCallback threaded = (message, _, type) => Note(message, $"{type} {message}, main {MainThread.IsCurrent}");
        Application.LogCallback main = (message, _, type) => Note(message, $"{type} {message} in frame");
        Application.logMessageReceivedThreaded += threaded;
        Application.logMessageReceived += main;
        try
        {
            var worker = new Thread(() =>
            {
                Debug.LogFormat(LogType.Error, LogOption.None, "{0}", "x{1}");
                log.Add("returned");
            });
            worker.Start();
            worker.Join();
            Assert.Equal(["Error x{1}, main False", "returned"], log);

            _host.Step(0.1);
            _host.Step(0.1);
            Assert.Equal("Error x{1} in frame", log[2]);
            Assert.Equal(3, log.Count);
        }
        finally
        {
            Application.logMessageReceivedThreaded -= threaded;
            Application.logMessageReceived -= main;
        }
    }

    [Fact]
    public void A_failing_listener_does_not_keep_the_others_from_hearing()
    {
        int heard = 0;
        Application.LogCallback failing = (_, _, _) => throw new InvalidOperationException("listener");
        Application.LogCallback counting = (_, _, _) => heard++;
        Application.logMessageReceived += failing;
        Application.logMessageReceived += counting;
        Debug.Log("message");
        Application.logMessageReceived -= failing;
        Application.logMessageReceived -= counting;
        Assert.Equal(1, heard);
    }

    [Fact]
    public void A_listener_that_logs_at_every_message_hears_its_own_but_not_without_end()
    {
        var heard = new List<string>();
        Application.LogCallback answering = (message, _, _) =>
        {
            heard.Add(message);
            Debug.LogError($"heard {message}");
        };
        Application.logMessageReceived += answering;
        Application.logMessageReceivedThreaded += answering;
        Debug.LogError("message");
        int once = heard.Count;
        Debug.LogError("message");
        Application.logMessageReceived -= answering;
        Application.logMessageReceivedThreaded -= answering;
        Assert.Contains("heard message", heard);
        Assert.InRange(once, 2, 50);
        Assert.Equal(2 * once, heard.Count);
    }

    [Fact]
    public void Two_games_in_one_folder_keep_a_log_each()
    {
        string folder = Directory.CreateTempSubdirectory("log-").FullName;
        try
        {
            var first = new LogSink(folder + "/console.log", toConsole: false);
            first.Write(LogType.Log, "first starts", "");
            var second = new LogSink(folder + "/console.log", toConsole: false);
            second.Write(LogType.Log, "second", "");
            first.Write(LogType.Log, "first goes on", "");
            Assert.Equal(["second"], File.ReadAllLines(folder + "/console.log"));
            Assert.Equal(["first starts", "first goes on"], File.ReadAllLines(folder + "/console.before.log"));
        }
        finally
        {
            Directory.Delete(folder, true);
        }
    }

    [Fact]
    public void A_message_that_was_cut_within_an_emoji_silences_no_later_one()
    {
        string file = Path.GetTempFileName();
        var log = new LogSink(file, toConsole: false);
        log.Write(LogType.Log, "cut \ud83d", "");
        log.Write(LogType.Log, "later", "");
        Assert.Equal(["cut \ufffd", "later"], File.ReadAllLines(file));
        File.Delete(file);
        File.Delete(Path.ChangeExtension(file, ".before.tmp"));
    }

    [Fact]
    public void What_fails_in_every_frame_leaves_the_terminal_to_others()
    {
        string file = Path.GetTempFileName();
        TextWriter console = Console.Error;
        var shown = new StringWriter();
        Console.SetError(shown);
        try
        {
            var log = new LogSink(file);
            for (int i = 0; i < 100; i++) log.Write(LogType.Error, "again", "");
            log.Write(LogType.Error, "another", "");
            Assert.InRange(shown.ToString().Split("again").Length, 2, 10);
            Assert.EndsWith("another", shown.ToString().TrimEnd());
            Assert.Equal(101, File.ReadAllLines(file).Length);
        }
        finally
        {
            Console.SetError(console);
            File.Delete(file);
            File.Delete(Path.ChangeExtension(file, ".before.tmp"));
        }
    }

    [Theory]
    [InlineData("<color=#ff0000>red</color> and <b>bold</b>", "red and <b>bold</b>")]
    [InlineData("see <a href=\"x\">this</a>, 1 < 2", "see this, 1 < 2")]
    [InlineData("cut <color=re", "cut <color=re")]
    public void The_console_shows_marks_as_plain_text(string text, string plain) => Assert.Equal(plain, RichText.Strip(text));
}
