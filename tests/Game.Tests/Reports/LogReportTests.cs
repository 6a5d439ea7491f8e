/*
 * Checks the path of a report from the queue in LogReportHelper through the uploader to a server,
 * and which logs and crash reports are put in that queue. A LocalServer hands each request to
 * Take, which records the body and replies with the status in _answer; Upload starts the uploader
 * and steps the host until it has finished. The queue, the uploader and its limits are static, so
 * the constructor and Dispose clear the queue and tests restore what they change. What a failed
 * upload leaves in the queue is what the next one sends.
 */
using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Globalization;
using System.IO;
using System.Linq;
using System.Net;
using System.Threading.Tasks;
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace Game.Tests.Reports;

public sealed class LogReportTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    /// <summary>
    /// Named like the folder of a run, because the collector takes the date of a log from the
    /// folder name.
    /// </summary>
    readonly string _folder = ProjectPath.LOG_ROOT + "/2020-02-03 04-05-06 (0001)";
    readonly List<string> _bodies = [];
    /// <summary>
    /// Read anew for every request, so a test can let one upload fail and the next succeed.
    /// </summary>
    HttpStatusCode _answer = HttpStatusCode.OK;

    public LogReportTests()
    {
        LogReportHelper.Clear();
        Directory.CreateDirectory(_folder);
    }

    public void Dispose()
    {
        Directory.Delete(_folder, true);
        CrashReports.RemoveAll();
        LogReportHelper.DefaultURL = "";
        LogReportHelper.Clear();
    }

    [Fact]
    public void A_crash_report_stays_until_the_server_has_it()
    {
        using var server = new LocalServer(Take);
        Directory.CreateDirectory(Application.persistentDataPath + "/crashes");
        File.WriteAllText(Application.persistentDataPath + "/crashes/20260101-120000-0000000.txt", "it fell over");
        // The two calls run from left to right: the first queues the report, and the second finds
        // it already queued and adds none.
        Assert.Equal((1, 0), (LogReportHelper.PushAllEngineCrashReports(server.Url), LogReportHelper.PushAllEngineCrashReports(server.Url)));

        _answer = HttpStatusCode.InternalServerError;
        Upload();
        // After a refusal the report is still in the queue and on the disk. Once the server
        // accepts it, it goes from both, while the body count rises to 2.
        Assert.Equal((1, 1, 1), (_bodies.Count, LogReportHelper.Count, CrashReports.All.Length));
        _answer = HttpStatusCode.OK;
        Upload();
        Assert.Equal((2, 0, 0), (_bodies.Count, LogReportHelper.Count, CrashReports.All.Length));
        Assert.Contains("it fell over", _bodies[1]);
        Assert.Contains("filename=crash_", _bodies[1]);
    }

    [Fact]
    public void A_server_that_hangs_keeps_no_later_report_back()
    {
        long usual = GOU_CrashReportUploader.SilenceLimitMS;
        // Returns without closing the response, so the client waits until its own limit of silence
        // ends the request.
        using var silent = new LocalServer(static _ => Task.CompletedTask);
        using var server = new LocalServer(Take);
        LogReportHelper.PushCustomReport(1, LogType.Log, "", "first", DateTime.Now, null, silent.Url);
        LogReportHelper.PushCustomReport(2, LogType.Log, "", "second", DateTime.Now, null, server.Url);
        GOU_CrashReportUploader.SilenceLimitMS = 300;
        // The short limit is meant for the silent server alone. Progress above 0 means that the
        // first report is over, so the usual limit is back before the second is sent.
        GOU_CrashReportUploader.sharedInstance!.progressCallback += (progress, _) =>
        {
            // The next server has the time that it needs.
            if (progress > 0) GOU_CrashReportUploader.SilenceLimitMS = usual;
        };
        try
        {
            Upload();
        }
        finally
        {
            GOU_CrashReportUploader.SilenceLimitMS = usual;
        }
        Assert.Contains("second", Assert.Single(_bodies));
        // The report that got no answer is kept for a later upload.
        Assert.Equal("first", Assert.Single(LogReportHelper.GetReportQueue()).content);
    }

    /// <summary>As when the last report is answered before anybody waits for it.</summary>
    [Fact]
    public void An_upload_may_end_in_its_first_step()
    {
        using var server = new LocalServer(Take);
        LogReportHelper.PushCustomReport(1, LogType.Log, "", "dropped", DateTime.Now, null, server.Url);
        // Empties the queue from within the upload, so that nothing is left to send. The uploader
        // must still end and be ready for the next upload, whose report is the one body that
        // arrives.
        GOU_CrashReportUploader.sharedInstance!.progressCallback += static (_, _) => LogReportHelper.Clear();
        Upload();
        LogReportHelper.PushCustomReport(2, LogType.Log, "", "later", DateTime.Now, null, server.Url);
        Upload();
        Assert.Contains("later", Assert.Single(_bodies));
    }

    [Fact]
    public void Who_hears_of_an_upload_may_stop_it_or_begin_the_next()
    {
        using var server = new LocalServer(Take);
        GOU_CrashReportUploader uploader = GOU_CrashReportUploader.sharedInstance!;
        LogReportHelper.PushCustomReport(1, LogType.Log, "", "first", DateTime.Now, null, server.Url);
        // Stopping from the callback comes before anything is sent, so the server has no body and
        // the report stays queued.
        uploader.progressCallback += (_, _) => uploader.Stop();
        Upload();
        Assert.Equal((0, 1), (_bodies.Count, LogReportHelper.Count));

        List<string> heard = [];
        // A subscription lasts for one upload: the one above no longer stops this upload, and this
        // one is not called for the nested upload, or "first" would be heard twice.
        uploader.progressCallback += (progress, isDone) =>
        {
            if (!isDone) return;
            heard.Add("first");
            LogReportHelper.PushCustomReport(2, LogType.Log, "", "second", DateTime.Now, null, server.Url);
            uploader.progressCallback += (_, isDone) => heard.AddRange(isDone ? ["second"] : []);
            // Begun while the first upload is still telling its end. The loop in Upload goes on
            // until this one has finished too, which is why both reports have arrived after a
            // single call.
            uploader.Upload();
        };
        Upload();
        Assert.Equal((2, 0), (_bodies.Count, LogReportHelper.Count));
        Assert.Equal(["first", "second"], heard);
    }

    [Fact]
    public void An_upload_that_is_stopped_before_it_has_begun_is_not_done()
    {
        GOU_CrashReportUploader uploader = GOU_CrashReportUploader.sharedInstance!;
        List<bool> heard = [];
        LogReportHelper.DefaultURL = "http://127.0.0.1";
        void Begin()
        {
            LogReportHelper.PushCustomReport(1, LogType.Log, "", "a line", DateTime.Now, null, "");
            uploader.Upload();
        }
        // The first upload finds its queue emptied and ends without sending. At progress 1 the
        // callback subscribes anew and begins a second upload, which Stop meets before it has
        // taken a step; its listener hears one call, with false.
        uploader.progressCallback += (progress, _) =>
        {
            LogReportHelper.Clear();
            if (progress < 1) return;
            uploader.progressCallback += (_, isDone) => heard.Add(isDone);
            Begin();
        };
        Begin();
        _host.Step(0.01);
        uploader.Stop();
        Assert.Equal([false], heard);
    }

    [Fact]
    public void Each_log_is_taken_once_as_long_as_it_does_not_change()
    {
        File.WriteAllText(_folder + "/Run.log", "a line");
        File.WriteAllText(_folder + "/LogCreateInfo.txt", "not for the server");
        File.WriteAllText(_folder + "/Empty.log", "");
        LogReportHelper.LogFileCollector.PushLogs(out _, true);
        // The empty log and LogCreateInfo.txt are left out, and the date comes from the folder,
        // not from the file.
        Assert.Equal(["2020-02-03 04-05-06 (0001)/Run.log of 02/03/2020 04:05:06"], Taken());
        // Clearing the queue does not make the collector forget what it took, so the unchanged log
        // is not queued again.
        LogReportHelper.Clear();
        LogReportHelper.LogFileCollector.PushLogs(out _, true);
        Assert.Empty(Taken());
    }

    /// <summary>On the server the last state that comes replaces the others.</summary>
    [Fact]
    public void Only_what_has_not_arrived_is_sent_again_and_no_older_state_of_it()
    {
        using var server = new LocalServer(Take);
        void Queue(string name, string text) =>
            LogReportHelper.PushCustomReport(1, LogType.Log, "run/" + name, text, DateTime.Now, null, server.Url);
        List<bool> ends = [];
        void Hear() => GOU_CrashReportUploader.sharedInstance!.progressCallback += (progress, haveArrived) => ends.Add(haveArrived);
        _answer = HttpStatusCode.InternalServerError;
        Queue("a.txt", "old");
        Hear();
        Upload();
        Assert.DoesNotContain(true, ends);
        _answer = HttpStatusCode.OK;
        // The path is the same as that of the refused report, so this text takes its place in the
        // queue.
        Queue("a.txt", "new");
        Queue("b.txt", "other");
        Hear();
        Upload();
        Assert.True(ends[^1]);
        // The text of a report is the last part of the body, from the last blank line to the next
        // line end. "old" was sent once and refused; then "new" went in its stead, followed by
        // "other".
        Assert.Equal(["old", "new", "other"], _bodies.Select(static body => body.Split("\r\n\r\n")[^1].Split("\r\n")[0]));
    }

    [Fact]
    public void The_next_run_takes_a_log_that_did_not_arrive_and_no_other()
    {
        using var server = new LocalServer(Take);
        _answer = HttpStatusCode.InternalServerError;
        LogReportHelper.PushCustomReport(1, LogType.Log, $"{Path.GetFileName(_folder)}/Lost.log", "a line", DateTime.Now, null, server.Url);
        Upload();
        // Ends the run as far as the queue goes; that Lost.log did not arrive has to be remembered
        // outside it.
        LogReportHelper.Clear();
        foreach (string name in (ReadOnlySpan<string>)["Arrived.log", "Lost.log"])
        {
            File.WriteAllText($"{_folder}/{name}", "a line");
            // Both files are a day old and the last upload is set to now, so by time alone neither
            // would be taken. Lost.log is taken because its upload failed.
            File.SetLastWriteTimeUtc($"{_folder}/{name}", DateTime.UtcNow.AddDays(-1));
        }
        LocalPrefs.SetString(LogReportHelper.LogFileCollector.lastUploadTime, DateTime.UtcNow.ToFileTimeUtc().ToString(CultureInfo.InvariantCulture));
        LogReportHelper.LogFileCollector.PushLogs(out _, false);
        Assert.Contains("Lost.log", Assert.Single(Taken()));
    }

    [Fact]
    public void Logs_are_taken_again_when_the_clock_was_once_ahead()
    {
        // With a last upload nine years ahead, a plain comparison of times would pass over every
        // new log until then.
        LocalPrefs.SetString(LogReportHelper.LogFileCollector.lastUploadTime, DateTime.UtcNow.AddYears(9).ToFileTimeUtc().ToString(CultureInfo.InvariantCulture));
        File.WriteAllText(_folder + "/Run.log", "a line");
        LogReportHelper.LogFileCollector.PushLogs(out _, false);
        Assert.Single(Taken());
    }

    /// <summary>
    /// Keeps to the folder of this test, since the collector may also find logs of other runs. The
    /// invariant culture makes the date read the same on every machine.
    /// </summary>
    IEnumerable<string> Taken() =>
        LogReportHelper.GetReportQueue().Where(static report => report.path.StartsWith("2020-02-03"))
            .Select(static report => string.Create(CultureInfo.InvariantCulture, $"{report.path} of {report.date}"));

    /// <summary>
    /// Runs an upload to its end on the calling thread: each step moves the uploader on, and the
    /// short sleep gives the server time to answer. An upload that has already ended skips the
    /// loop, and one that takes 20 seconds fails the test.
    /// </summary>
    void Upload()
    {
        LogReportHelper.DefaultURL = "http://127.0.0.1";
        GOU_CrashReportUploader uploader = GOU_CrashReportUploader.sharedInstance!;
        uploader.Upload();
        for (long start = Stopwatch.GetTimestamp(); uploader.isUploading;)
        {
            Assert.True(Stopwatch.GetElapsedTime(start).TotalSeconds < 20, "the upload does not end");
            _host.Step(0.01);
            System.Threading.Thread.Sleep(1);
        }
    }

    /// <summary>
    /// The body is recorded before the response is closed, so a test that has seen the upload
    /// answered finds the body in the list.
    /// </summary>
    async Task Take(HttpListenerContext context)
    {
        using (var reader = new StreamReader(context.Request.InputStream)) _bodies.Add(await reader.ReadToEndAsync());
        context.Response.StatusCode = (int)_answer;
        context.Response.Close();
    }
}
