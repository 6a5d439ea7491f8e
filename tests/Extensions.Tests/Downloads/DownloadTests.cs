/*
 * Checks single downloads against a FileServer that hands out the hundred bytes of s_file and can
 * break off, fall silent, drip or ignore ranges. The tests compare the result, the ranges asked
 * for and the file left at SavePath, which shows whether a part was continued, replaced or
 * deleted. Fetch runs one request to its end without the Downloader's queue. Tests of pausing and
 * of the limit go through the Downloader and drive it with StepUntil.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using System.Threading;
using Engine;
using Morvek.Modules.Downloader;
using Result = Morvek.Modules.Downloader.DownloadRequestBase.Result;

namespace Extensions.Tests.Downloads;

public sealed class DownloadTests : IDisposable
{
    /// <summary>
    /// The bytes 0 to 99 all differ, so a rest joined at the wrong place shows when the files are
    /// compared.
    /// </summary>
    static readonly byte[] s_file = [.. Enumerable.Range(0, 100).Select(static i => (byte)i)];
    static readonly string s_hash = Convert.ToHexStringLower(MD5.HashData(s_file));

    readonly HeadlessHost _host = TestHost.Get();
    readonly string _folder = Directory.CreateTempSubdirectory("downloads-").FullName;
    readonly FileServer _server = new(s_file);

    string SavePath => _folder + "/file";

    public void Dispose()
    {
        Downloader.CancelAll();
        _server.Dispose();
        Directory.Delete(_folder, true);
    }

    /// <summary>
    /// An asterisk in an error matches any text. The range "none" means that the server is not
    /// asked at all, while an empty one means that the whole file is asked for. With 40 right bytes
    /// of 100 the request is "bytes=40-" and the other 60 are appended. A file that ends up shorter
    /// than its given size stays for a later attempt; one that is too long or has the wrong digest
    /// is deleted.
    /// </summary>
    public static TheoryData<string, int, bool, ulong, bool, string, string, int> Attempts => new()
    {
        // left behind, bytes of it, right ones; size and digest given; range asked for; error; what is there afterwards
        { "nothing", 0, true, 100, true, "", "", 100 },
        { "a part", 40, true, 100, true, "bytes=40-", "", 100 },
        { "all", 100, true, 100, true, "none", "Nothing to download.", 100 },
        { "an older file of the same size", 100, false, 100, true, "", "", 100 },
        { "a longer file", 130, false, 100, true, "", "", 100 },
        { "a part of another file", 40, false, 100, true, "bytes=40-", "Download hash * mismatch to " + s_hash, 0 },
        { "a part of a larger file than the server's", 40, true, 120, false, "bytes=40-", "Download size 100 mismatch to 120", 100 },
        { "a part of a smaller file than the server's", 40, true, 80, false, "bytes=40-", "Download size 100 mismatch to 80", 0 },
        { "all of a file of unknown size", 100, true, 0, false, "bytes=100-", "*416*", 0 },
    };

    [Theory]
    [MemberData(nameof(Attempts))]
    public void What_is_there_decides_what_is_fetched(string left, int count,
        bool isRight, ulong size, bool withHash, string range, string error, int lengthAfter)
    {
        // Wrong content is all zeros, and a count of 0 leaves no file at all.
        if (count > 0) File.WriteAllBytes(SavePath, isRight ? s_file[..count] : new byte[count]);
        DownloadRequest request = Fetch(size, withHash ? s_hash : "");

        // A file that is already complete counts as a success although the request carries an
        // error text.
        bool isDone = error is "" or "Nothing to download.";
        // The name of the case is compared with itself only so that a failure shows it.
        Assert.Equal((left, isDone ? Result.Success : Result.Failed), (left, request.result));
        // An empty error becomes the pattern "^$", which a missing error matches too.
        Assert.Matches("^" + error.Replace("*", ".*") + "$", request.error ?? "");
        Assert.Equal(range == "none" ? [] : [range], _server.Ranges);
        Assert.Equal(lengthAfter, File.Exists(SavePath) ? new FileInfo(SavePath).Length : 0);
        if (isDone) Assert.Equal(s_file, File.ReadAllBytes(SavePath));
    }

    [Theory]
    [InlineData(100)]
    [InlineData(0)]
    public void A_server_without_ranges_spoils_one_attempt_only(ulong size)
    {
        _server.KnowsRanges = false;
        File.WriteAllBytes(SavePath, s_file[..40]);
        DownloadRequest request = Fetch(size, "");
        // The whole file is appended to the 40 bytes kept, which makes 140. The error names 100
        // even if no size was given, so that number comes from the server's answer. As the file is
        // deleted, the next attempt starts at zero and succeeds.
        Assert.Equal((Result.Failed, "Download size 140 mismatch to 100", false), (request.result, request.error, File.Exists(SavePath)));
        Assert.Equal(Result.Success, Fetch(size, "").result);
    }

    [Fact]
    public void After_a_broken_line_and_after_a_pause_only_the_rest_is_fetched()
    {
        // The line is cut after 30 bytes, since the server is not yet told to stay silent instead.
        _server.Stop = 30;
        var ends = new List<Result>();
        DownloadRequest request = Downloader.DownloadAsync(DownloadContent.Get(_server.Url, SavePath, s_hash, 100));
        request.completed = ended => ends.Add(ended.result);
        StepUntil(() => ends.Count == 1);

        // The retry asks from byte 30 and gets 30 more before the line falls silent, which makes
        // the 60 awaited below.
        _server.IsSilentAfterStop = true;
        request.Retry();
        request.completed = ended => ends.Add(ended.result);
        StepUntil(() => request.downloadedBytes == 60);
        Downloader.Pause();
        _host.Step(0.01);
        // What has arrived must be in the file during the pause, as its length decides where the
        // next request begins.
        Assert.Equal(60, new FileInfo(SavePath).Length);

        // The server reads Stop while it answers, so it has to be changed before the next request
        // goes out.
        _server.Stop = int.MaxValue;
        Downloader.UnPause();
        StepUntil(() => ends.Count == 2);
        Assert.Equal([Result.Failed, Result.Success], ends);
        Assert.Equal(["", "bytes=30-", "bytes=60-"], _server.Ranges);
        Assert.Equal(s_file, File.ReadAllBytes(SavePath));
    }

    [Fact]
    public void Only_so_many_run_at_once()
    {
        (_server.Stop, _server.IsSilentAfterStop) = (10, true);
        // Each request gets ten bytes and then an open, silent line, so none ends by itself and
        // the last finds no free place.
        DownloadRequest[] requests = [.. Enumerable.Range(0, Downloader.MaxDownloads + 1)
            .Select(i => Downloader.DownloadAsync(DownloadContent.Get(_server.Url, SavePath + i, "", 100)))];
        StepUntil(() => requests.Count(static request => request.downloadedBytes > 0) == Downloader.MaxDownloads);
        Assert.Equal(DownloadRequestBase.Status.Wait, requests[^1].status);
        // Cancelling one frees a place, which the waiting request must take.
        requests[0].Cancel();
        StepUntil(() => requests[^1].downloadedBytes > 0);
        Assert.Equal((Result.Cancelled, "User cancelled."), (requests[0].result, requests[0].error));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_server_that_falls_silent_is_given_up_and_the_rest_is_fetched_later(bool isDripping)
    {
        (_server.Stop, _server.IsSilentAfterStop, _server.IsDripping, DownloadHandlerUWR.SilenceLimitMS) = (40, true, isDripping, 200);
        long arrived = 0;
        try
        {
            // On a busy machine the first attempts may end before the server has begun.
            for (int attempt = 0; arrived == 0 && attempt < 50; attempt++)
            {
                Assert.Equal(Result.Failed, Fetch(100, s_hash).result);
                arrived = File.Exists(SavePath) ? new FileInfo(SavePath).Length : 0;
            }
            // Without dripping just the first 40 bytes arrive. With it a byte follows about every
            // 20 ms, but the server keeps back the last, so at most 99 can be there.
            Assert.InRange(arrived, 40, isDripping ? 99 : 40);
        }
        finally
        {
            // The limit is static, so it is put back even when an assertion fails.
            DownloadHandlerUWR.SilenceLimitMS = 30_000;
        }
        _server.Stop = int.MaxValue;
        Assert.Equal(Result.Success, Fetch(100, s_hash).result);
        // Attempts that ended with no bytes asked for the whole file again, so repeated ranges are
        // counted once.
        Assert.Equal(["", $"bytes={arrived}-"], _server.Ranges.Distinct());
    }

    [Fact]
    public void A_file_that_goes_on_beyond_its_size_is_ended()
    {
        (_server.Stop, _server.IsSilentAfterStop) = (60, true);
        // Sixty bytes arrive for a file of thirty and the line stays open. The error must name the
        // size, so silence cannot be what ended it.
        DownloadRequest request = Fetch(30, "");
        Assert.Equal((Result.Failed, false), (request.result, File.Exists(SavePath)));
        Assert.Contains("larger than", request.error);
    }

    [Fact]
    public void A_killed_program_leaves_a_part_that_the_next_run_completes()
    {
        (_server.Stop, _server.IsSilentAfterStop) = (70, true);
        using var program = new ChildProcess();
        // The callback kills the child process, so it has no chance to finish or tidy up its file.
        program.Run(_server.Url, static process => process.Kill());
        File.Move(program.Root + "/file", SavePath);
        _server.Stop = int.MaxValue;
        // Neither size nor digest is given, so only the length of the part, 70 bytes, can tell
        // where to go on.
        Assert.Equal(Result.Success, Fetch(0, "").result);
        Assert.Equal(["", "bytes=70-"], _server.Ranges);
        Assert.Equal(s_file, File.ReadAllBytes(SavePath));
    }

    /// <summary>
    /// Builds the request and its handler by hand and blocks until the end. A size of 0 means
    /// unknown, and an empty hash leaves the digest unchecked.
    /// </summary>
    DownloadRequest Fetch(ulong size, string hash)
    {
        var request = new DownloadRequest { content = DownloadContent.Get(_server.Url, SavePath, hash, size) };
        request.handler = new DownloadHandlerUWR(request);
        request.WaitForCompletion();
        return request;
    }

    /// <summary>
    /// Fails after a minute instead of returning, so callers can rely on the condition afterwards.
    /// If it already holds, no step is taken.
    /// </summary>
    void StepUntil(Func<bool> isReached)
    {
        long end = Environment.TickCount64 + 60_000;
        while (!isReached())
        {
            Assert.True(Environment.TickCount64 < end, "It takes too long.");
            _host.Step(0.001);
            Thread.Sleep(1);
        }
    }
}
