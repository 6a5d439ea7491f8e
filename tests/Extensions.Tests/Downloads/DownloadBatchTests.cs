/*
 * Runs batches and single requests of the static Downloader, partly against a local server and
 * partly with handlers that replace the real transfer. The server answers each path with its own
 * name, counts the requests in _requests and lets "b" fail as often as _failures says. Fetch sends
 * a batch and steps the host until its end is told. Tests that need no network pass a handler
 * through WithHandler and mostly call Downloader.UpdateAll themselves. The Downloader is shared,
 * so what a test changes in it is put back and Dispose cancels what still runs.
 */
using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Threading;
using System.Threading.Tasks;
using Engine;
using Morvek.Modules.Downloader;
using Result = Morvek.Modules.Downloader.DownloadRequestBase.Result;

namespace Extensions.Tests.Downloads;

public sealed class DownloadBatchTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly string _folder = Directory.CreateTempSubdirectory("batches-").FullName;
    /// <summary>
    /// The key is the path without its query, so "silent?0" and "silent?1" are counted together as
    /// "silent".
    /// </summary>
    readonly ConcurrentDictionary<string, int> _requests = new();
    readonly LocalServer _server;
    /// <summary>How often the file "b" is answered by an error, which has a text too.</summary>
    int _failures;
    readonly CancellationTokenSource _end = new();

    public DownloadBatchTests() => _server = new LocalServer(async context =>
    {
        string name = context.Request.Url!.AbsolutePath[1..];
        int count = _requests.AddOrUpdate(name, 1, static (_, count) => count + 1);
        // This wait ends only by the cancellation in Dispose, which throws, so a silent request is
        // never answered.
        if (name == "silent") await Task.Delay(Timeout.Infinite, _end.Token);
        // The count starts at 1: with two failures the first and second request get a 500, and the
        // third gets the text "b".
        if (name == "b" && count <= _failures) context.Response.StatusCode = 500;
        // The error's text differs from the name, so a test that reads the files would notice if
        // it had been saved as the content.
        await context.Response.OutputStream.WriteAsync(Encoding.ASCII.GetBytes(context.Response.StatusCode == 500 ? "out of order" : name));
        context.Response.Close();
    });

    /// <summary>
    /// Downloads stop first, then the silent answers are released and the server ends. The folder
    /// goes last, when the downloads that write into it have been cancelled.
    /// </summary>
    public void Dispose()
    {
        Downloader.CancelAll();
        _end.Cancel();
        _server.Dispose();
        Directory.Delete(_folder, true);
    }

    [Theory]
    [InlineData(2, Result.Success, null)]
    [InlineData(9, Result.Failed, "Failed to download 1 files.")]
    public void Only_what_failed_is_fetched_again(int failures, Result result, string? error)
    {
        _failures = failures;
        (DownloadRequestBatch batch, List<Result> ends) = Fetch("a", "b", "c", "a");
        // Both cases end after two retries, which makes three requests for "b". With two failures
        // the third request succeeds; with nine it fails as well and the batch gives up. The
        // second "a" adds no request.
        Assert.Equal((result, error, 2), (Assert.Single(ends), batch.error, batch.RetryTimes));
        Assert.Equal([("a", 1), ("b", 3), ("c", 1)], _requests.OrderBy(static request => request.Key).Select(static request => (request.Key, request.Value)));
        Assert.Equal(result == Result.Success ? ["a", "b", "c"] : ["a", "c"], Directory.GetFiles(_folder).Select(File.ReadAllText).Order());
        // Cancelling a batch that has ended must leave its result and error as they are.
        batch.Cancel();
        Assert.Equal((result, error), (batch.result, batch.error));
    }

    [Fact]
    public void Who_hears_of_a_failure_may_try_again_and_hears_of_that_too()
    {
        // The batch uses up its three requests for "b" and fails. Retry sends the fourth, which
        // succeeds, while "a" stays at one request.
        _failures = 3;
        List<Result> told = [];
        Fetch(Listen, "a", "b");
        Wait(() => told.Count == 2);
        Assert.Equal([Result.Failed, Result.Success], told);
        Assert.Equal((1, 4), (_requests["a"], _requests["b"]));

        void Listen(DownloadRequestBatch ended)
        {
            told.Add(ended.result);
            if (ended.result == Result.Success) return;
            // Takes the place of the handler set by Fetch, and does so before Retry, so an end
            // told within that call would be heard too.
            ended.completed = Listen;
            ended.Retry();
        }
    }

    [Fact]
    public void After_a_pause_as_many_files_are_fetched_at_once_as_before()
    {
        var batch = DownloadRequestBatch.Create();
        // The query keeps the addresses apart although the server counts them under one name.
        for (int i = 0; i < 9; i++) batch.AddContent(DownloadContent.Get($"{_server.Url}/silent?{i}", $"{_folder}/{i}", "", 1));
        batch.SendRequest();
        Wait(() => _requests.GetValueOrDefault("silent") == Downloader.MaxDownloads);
        batch.Pause();
        // One step between the two calls lets the Downloader run while paused.
        _host.Step(0.001);
        batch.UnPause();
        // Going on sends a new request for each transfer that was paused, so the count doubles.
        Wait(() => _requests["silent"] >= 2 * Downloader.MaxDownloads);
        // Wait takes one step even when its condition already holds. These twenty steps give a
        // request beyond the limit time to show up in the count.
        for (int i = 0; i < 20; i++) Wait(static () => true);
        Assert.Equal(2 * Downloader.MaxDownloads, _requests["silent"]);
    }

    [Fact]
    public void What_was_paused_on_purpose_stays_so_when_all_others_go_on()
    {
        // Without a result the handlers never end, so only the pauses below can change a status.
        DownloadRequest[] requests = [.. Enumerable.Range(0, 3).Select(_ => Begin(null))];
        Downloader.UpdateAll();
        // The first request is paused before the general pause and the second during it. UnPause
        // may wake only the third, which nobody paused by itself.
        requests[0].Pause();
        Downloader.Pause();
        requests[1].Pause();
        Downloader.UnPause();
        Assert.Equal([DownloadRequestBase.Status.Paused, DownloadRequestBase.Status.Paused, DownloadRequestBase.Status.Progressing],
            requests.Select(static request => request.status));
    }

    [Fact]
    public void Who_waits_for_a_download_that_had_no_turn_yet_hears_of_its_end()
    {
        // One request more than may run at once, so the last is still waiting when all are
        // cancelled. MoveNext must return false for it too, or whoever enumerates it would wait
        // forever.
        DownloadRequest[] requests = [.. Enumerable.Range(0, Downloader.MaxDownloads + 1).Select(_ => Begin(null))];
        Downloader.UpdateAll();
        Downloader.CancelAll();
        Assert.All(requests, static request => Assert.Equal((false, Result.Cancelled), (request.MoveNext(), request.result)));
    }

    [Fact]
    public void A_silent_server_is_waited_for_once()
    {
        long usual = DownloadHandlerUWR.SilenceLimitMS;
        // A short limit makes the silence end soon; it is put back before the assertion, so that a
        // failing one does not leave it to other tests.
        DownloadHandlerUWR.SilenceLimitMS = 200;
        (DownloadRequestBatch batch, List<Result> ends) = Fetch("a", "silent");
        DownloadHandlerUWR.SilenceLimitMS = usual;
        // No retry is counted here, unlike after an answer with status 500.
        Assert.Equal((Result.Failed, 0), (Assert.Single(ends), batch.RetryTimes));
    }

    /// <summary>As when an old file cannot be deleted. A batch that went on waiting for it would keep the game from its start.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_transfer_that_throws_fails_alone(bool atStart)
    {
        Func<DownloadRequest, IDownloadHandler> usual = Downloader.CreateHandler;
        // Only "b" gets the broken handler; its neighbours are fetched as usual and must still be
        // saved.
        Downloader.CreateHandler = request => request.url.EndsWith("/b") ? new Broken(atStart) : usual(request);
        (DownloadRequestBatch batch, List<Result> ends) = Fetch("a", "b", "c");
        Downloader.CreateHandler = usual;
        Assert.Equal((Result.Failed, "Failed to download 1 files."), (Assert.Single(ends), batch.error));
        Assert.Equal(["a", "c"], Directory.GetFiles(_folder).Select(File.ReadAllText).Order());
    }

    /// <summary>
    /// Throws from OnStart or, if that is let through, from the first Update, so both places where
    /// a handler is called are covered.
    /// </summary>
    sealed class Broken(bool atStart) : IDownloadHandler
    {
        public void OnStart()
        {
            if (atStart) throw new UnauthorizedAccessException("the old file stays");
        }

        public bool Update() => throw new UnauthorizedAccessException("the file stays");
        public void OnPause(bool paused) { }
        public void OnCancel() { }
    }

    [Theory]
    [InlineData(Result.Success)]
    [InlineData(Result.Failed)]
    public void A_transfer_may_end_within_its_start(Result result)
    {
        DownloadRequest request = Begin(result);
        Result? told = null;
        // Set only after Begin has returned, so the end has to be told in a later step to be heard
        // here.
        request.completed = ended => told = ended.result;
        Wait(() => told != null);
        Assert.Equal((result, false), (told, Downloader.IsDownloading));
    }

    [Fact]
    public void Who_hears_of_a_failure_may_end_everything()
    {
        // Each call is made from within the batch's updated handler. Cancel and Clear are followed
        // by one report, with Cancelled and Default as results, while after CancelAll the batch
        // reports nothing.
        Assert.Equal([Result.Cancelled], EndAtFailure(static batch => batch.Cancel()));
        Assert.Equal([Result.Default], EndAtFailure(static batch => batch.Clear()));
        Assert.Empty(EndAtFailure(static _ => Downloader.CancelAll()));
        // Here the list of downloads is emptied from a handler that UpdateAll itself calls.
        Begin(null).updated = static _ => Downloader.CancelAll();
        Downloader.UpdateAll();
        Assert.False(Downloader.IsDownloading);
    }

    /// <summary>When the batch itself would not try again any more.</summary>
    [Fact]
    public void Who_hears_of_a_failure_may_begin_again()
    {
        int failures = 0;
        Assert.Equal([Result.Success], EndAtFailure(batch =>
        {
            // The count passes this number once, when the last retry has failed. Later calls see a
            // higher count, so the success does not restart the batch again.
            if (++failures == Downloader.MaxRetryTimes + 1) WithHandler(static request => new AtOnce(request, Result.Success), () => Restart(batch));
        }));

        static void Restart(DownloadRequestBatch batch)
        {
            // Taken out before Clear, because it is read from the batch that is being cleared.
            DownloadContent content = batch.contents.Values.First();
            batch.Clear();
            batch.AddContent(content);
            batch.SendRequest();
        }
    }

    /// <summary>
    /// Sends a batch of one file that fails within each start, calls the given action whenever the
    /// batch reports an update and returns the results told at its end. The address is never used,
    /// since AtOnce ignores it.
    /// </summary>
    List<Result> EndAtFailure(Action<DownloadRequestBatch> end)
    {
        var batch = DownloadRequestBatch.Create();
        batch.AddContent(DownloadContent.Get("refused", _folder + "/none", "", 1));
        List<Result> ends = [];
        (batch.updated, batch.completed) = (end, ended => ends.Add(ended.result));
        WithHandler(static request => new AtOnce(request, Result.Failed), batch.SendRequest);
        // All retries and a restart have to fit into these nine turns, without a host step.
        for (int i = 0; i < 9; i++) Downloader.UpdateAll();
        return ends;
    }

    /// <summary>
    /// Starts one request outside a batch; with null it never ends by itself.
    /// </summary>
    DownloadRequest Begin(Result? result)
    {
        DownloadRequest request = null!;
        WithHandler(made => new AtOnce(made, result), () => request = Downloader.DownloadAsync(DownloadContent.Get("one", _folder + "/none", "", 1)));
        return request;
    }

    /// <summary>
    /// The factory is replaced only while begin runs, so requests have to be given their handler
    /// within that call.
    /// </summary>
    static void WithHandler(Func<DownloadRequest, IDownloadHandler> make, Action begin)
    {
        (Func<DownloadRequest, IDownloadHandler> usual, Downloader.CreateHandler) = (Downloader.CreateHandler, make);
        begin();
        Downloader.CreateHandler = usual;
    }

    /// <summary>Has its result within the start, or none at all.</summary>
    sealed class AtOnce(DownloadRequest request, Result? result) : IDownloadHandler
    {
        public void OnStart()
        {
            if (result is { } known) request.SetResult(known, null);
        }

        public bool Update() => true;
        public void OnPause(bool paused) { }
        public void OnCancel() { }
    }

    [Fact]
    public void Without_files_a_batch_is_done_at_once()
    {
        (DownloadRequestBatch batch, List<Result> ends) = Fetch();
        // No request is sent, so the progress of 1 cannot come from finished files.
        Assert.Equal((Result.Success, 1), (Assert.Single(ends), batch.progress));
    }

    (DownloadRequestBatch, List<Result>) Fetch(params string[] names) => Fetch(null, names);

    (DownloadRequestBatch, List<Result>) Fetch(Action<DownloadRequestBatch>? listener, params string[] names)
    {
        var batch = DownloadRequestBatch.Create();
        foreach (string name in names) batch.AddContent(DownloadContent.Get($"{_server.Url}/{name}", $"{_folder}/{name}", "", 1));
        var ends = new List<Result>();
        // Set before SendRequest, so that an end within that call is not missed.
        batch.completed = ended =>
        {
            ends.Add(ended.result);
            listener?.Invoke(ended);
        };
        batch.SendRequest();
        Wait(() => ends.Count > 0);
        return (batch, ends);
    }

    /// <summary>
    /// Steps at least once and gives up silently after 5000 steps, so callers have to assert
    /// afterwards what they waited for.
    /// </summary>
    void Wait(Func<bool> until)
    {
        int i = 0;
        do
        {
            _host.Step(0.001);
            Thread.Sleep(1);
        }
        while (++i < 5000 && !until());
    }
}
