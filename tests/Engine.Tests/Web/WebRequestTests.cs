/*
 * Checks web requests against loopback servers, local files and packages: their results, byte
 * counts, error texts and what is left on disk. Most tests send a request and spin on isDone
 * without stepping the host, so a transfer has to finish without the main thread's frames. The
 * tests of broken-off transfers hold the server at a chosen point and dispose of the request
 * there. File contents are then compared with the byte count that the request had reported.
 */
using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using System.Threading;
using System.Threading.Tasks;

namespace Engine.Tests;

public sealed class WebRequestTests : IDisposable
{
    /// <summary>
    /// xUnit makes a new instance for each test, so no test sees the files of another.
    /// </summary>
    readonly string _folder = Directory.CreateTempSubdirectory("web-").FullName;
    readonly HeadlessHost _host = TestHost.Get();

    /// <summary>
    /// Hides the File class of System.IO, which is why the code below writes that one out in full.
    /// </summary>
    string File => $"{_folder}/file";

    public void Dispose() => Directory.Delete(_folder, true);

    [Fact]
    public void Transfer_ends_while_the_main_thread_only_asks()
    {
        using var server = new LoopbackServer(async context =>
        {
            using var reader = new StreamReader(context.Request.InputStream);
            context.Response.Headers["X-Kind"] = context.Request.ContentType;
            LoopbackServer.Reply(context, 200, $"{context.Request.HttpMethod} {context.Request.Headers["X-Id"]} {await reader.ReadToEndAsync()}");
        });
        // The form turns a blank into "+", "&" into %26 and "ä" into its two UTF-8 bytes, %C3%A4.
        // The third request shows that a GET may carry a body too.
        var requests = new (WebRequest Request, string Answer)[]
        {
            (WebRequest.Get(LoopbackServer.Url), "GET 7 "),
            (WebRequest.Post(LoopbackServer.Url, new Dictionary<string, string> { ["a b"] = "1&2", ["ä"] = "" }), "POST 7 a+b=1%262&%C3%A4="),
            (new WebRequest(LoopbackServer.Url, "GET", new BufferDownloadHandler(), new UploadHandler("{}"u8, "application/json")), "GET 7 {}"),
        };
        foreach (var (request, answer) in requests)
        {
            request.SetRequestHeader("X-Id", "7");
            AsyncOperation? heard = null;
            var operation = request.Send();
            operation.completed += done => heard = done;
            Spin(request);

            Assert.Equal((WebRequestResult.Success, 200, null), (request.result, request.responseCode, request.error));
            Assert.Equal(answer, request.downloadHandler!.text);
            // The answers are plain ASCII, so characters and bytes are equal in number.
            Assert.Equal((ulong)answer.Length, request.downloadedBytes);
            // The server sends the request's content type back, which is empty without a body and
            // becomes null here. Asking for "x-kind" instead of "X-Kind" shows that case does not
            // matter.
            Assert.Equal(request.uploadHandler?.contentType, request.GetResponseHeader("x-kind") is { Length: > 0 } kind ? kind : null);
            // The request is done, but its completion is reported in a step of the host and not
            // from the transfer's thread.
            Assert.Null(heard);
            _host.Step(0.01);
            Assert.Same(operation, heard);
            request.Dispose();
            // A second Dispose must do nothing.
            request.Dispose();
            Assert.True(request.isDisposed);
        }
    }

    [Fact]
    public void File_takes_only_successful_answers()
    {
        System.IO.File.WriteAllText(File, "0123456789");
        int status = 500;
        using var server = new LoopbackServer(context =>
        {
            LoopbackServer.Reply(context, status, "body");
            return Task.CompletedTask;
        });
        // The rounds build on the same file. The bodies of 500 and 404 are kept out of it, then
        // 206 and 200 each add "body", the latter because the handler appends.
        foreach (var (code, text) in new[] { (500, "0123456789"), (404, "0123456789"), (206, "0123456789body"), (200, "0123456789bodybody") })
        {
            status = code;
            using var request = new WebRequest(LoopbackServer.Url, "GET", new FileDownloadHandler(File, append: true));
            request.Send();
            Spin(request);
            Assert.Equal(text, System.IO.File.ReadAllText(File));
            Assert.Equal(code < 300, string.IsNullOrEmpty(request.error));
        }
    }

    /// <summary>A server that announces too much is not listened to; one that announces nothing and never ends is left at the limit.</summary>
    [Theory]
    [InlineData(200, 5000)]
    [InlineData(200, -1)]
    [InlineData(404, -1)]
    public void Answer_without_end_is_broken_off_at_its_limit(int status, long announced)
    {
        using var server = new LoopbackServer(async context =>
        {
            context.Response.StatusCode = status;
            // The value -1 sends the answer in chunks, so the client learns no length and has to
            // count. The announced 5000 is already above the limit of 4000.
            if (announced > 0) context.Response.ContentLength64 = announced;
            else context.Response.SendChunked = true;
            try
            {
                while (true) await context.Response.OutputStream.WriteAsync(new byte[1000]);
            }
            catch (Exception)
            {
                // The client has gone.
            }
        });
        foreach (DownloadHandler handler in new DownloadHandler[] { new BufferDownloadHandler(), new FileDownloadHandler(File) })
        {
            using var request = new WebRequest(LoopbackServer.Url, "GET", handler) { sizeLimit = 4000 };
            request.Send();
            Spin(request);
            Assert.InRange(request.downloadedBytes, 0ul, 4000ul);
            // With 200 the exceeded limit is the error. With 404 the status stays the reason,
            // although that body has no end either.
            Assert.Equal(status == 200 ? WebRequestResult.DataProcessingError : WebRequestResult.ProtocolError, request.result);
            Assert.Contains(status == 200 ? "4000 bytes" : "404", request.error);
        }
    }

    [Fact]
    public void Broken_off_transfer_leaves_what_its_byte_count_said()
    {
        // Holds back the second thousand bytes until the test has seen a count of 1000.
        var more = new TaskCompletionSource();
        using var server = new LoopbackServer(async context =>
        {
            context.Response.ContentLength64 = 3000;
            await context.Response.OutputStream.WriteAsync(new byte[1000]);
            await more.Task;
            await context.Response.OutputStream.WriteAsync(new byte[1000]);
        });
        var request = new WebRequest(LoopbackServer.Url, "GET", new FileDownloadHandler(File));
        request.Send();
        while (request.downloadedBytes < 1000) Thread.Yield();
        // From here the test watches the file and no longer asks the request. The file grows to
        // 2000 while the reported count stays at 1000, and Dispose has to cut the file back to it.
        more.SetResult();
        while (new FileInfo(File).Length < 2000) Thread.Yield();
        request.Dispose();

        Assert.Equal(1000, new FileInfo(File).Length);
        Assert.Equal(1000ul, request.downloadedBytes);
        // Opening without sharing fails while another handle is open, so this proves that the
        // transfer has let go of the file.
        using (System.IO.File.Open(File, FileMode.Open, FileAccess.Write, FileShare.None)) { }
        // A disposed request still comes to its end, as a connection error, and adds nothing to
        // the file on the way.
        Spin(request);
        Assert.Equal((WebRequestResult.ConnectionError, 1000), (request.result, new FileInfo(File).Length));
    }

    [Fact]
    public void Nothing_is_added_to_the_file_of_a_transfer_that_is_broken_off_at_full_speed()
    {
        using var server = new LoopbackServer(async context =>
        {
            context.Response.ContentLength64 = long.MaxValue;
            while (true) await context.Response.OutputStream.WriteAsync(new byte[10_000]);
        });
        // Whether a write falls between the reading of the count and the Dispose is a matter of
        // timing, hence the many rounds.
        for (int i = 0; i < 100; i++)
        {
            var request = new WebRequest(LoopbackServer.Url, "GET", new FileDownloadHandler(File));
            request.Send();
            while (request.downloadedBytes == 0 && !request.isDone) Thread.Yield();
            long told = (long)request.downloadedBytes;
            request.Dispose();
            Assert.Equal(told, new FileInfo(File).Length);
        }
    }

    /// <summary>Else the file is closed before the handler can cut it to what its byte count said.</summary>
    [Fact]
    public void A_transfer_hears_that_it_is_broken_off_when_its_handler_has_ended()
    {
        using var server = new LoopbackServer(async context =>
        {
            context.Response.ContentLength64 = 2;
            // One byte of the two announced keeps the transfer waiting, so it is still running
            // when the request is disposed of.
            await context.Response.OutputStream.WriteAsync(new byte[1]);
        });
        var handler = new Witness();
        var request = new WebRequest(LoopbackServer.Url, "GET", handler);
        request.Send();
        while (handler.Heard.IsEmpty) Thread.Yield();
        request.Dispose();
        Spin(request);
        Assert.Equal(["bytes", "end of the handler", "end of the transfer"], handler.Heard);
    }

    sealed class Witness : DownloadHandler
    {
        /// <summary>
        /// Bytes arrive while the main thread merely yields, so they are entered from another
        /// thread than the end of the handler; the queue has to stand that.
        /// </summary>
        internal ConcurrentQueue<string> Heard { get; } = new();

        internal override void Receive(ReadOnlySpan<byte> part) => Heard.Enqueue("bytes");
        internal override void Close() => Heard.Enqueue("end of the transfer");

        public override void Dispose()
        {
            Thread.Sleep(50);   // for a transfer that has heard of it
            Heard.Enqueue("end of the handler");
            base.Dispose();
        }
    }

    [Fact]
    public void Broken_off_transfer_leaves_the_file_that_another_game_has_completed_meanwhile()
    {
        // Keeps the answer unfinished until the request has been disposed of.
        var end = new TaskCompletionSource();
        using var server = new LoopbackServer(async context =>
        {
            context.Response.ContentLength64 = 3000;
            await context.Response.OutputStream.WriteAsync(new byte[1000]);
            await end.Task;
        });
        using (var request = new WebRequest(LoopbackServer.Url, "GET", new FileDownloadHandler(File)))
        {
            request.Send();
            while (request.downloadedBytes < 1000) Thread.Yield();
            // The transfer still has the file open, so this handle must allow others to read and
            // write.
            using var other = new FileStream(File, FileMode.Open, FileAccess.Write, FileShare.ReadWrite);
            // This stream is closed at the end of the block, before the request is disposed of.
            // The file then holds 3000 bytes that the transfer did not write, and a cut to its own
            // count of 1000 would destroy them.
            other.Write(new byte[3000]);
        }
        end.SetResult();
        Assert.Equal(3000, new FileInfo(File).Length);
    }

    [Fact]
    public void Failures_have_an_error_text()
    {
        // This server sends no reply, so one request runs into its timeout and the other is still
        // open when it is aborted.
        using var server = new LoopbackServer(_ => Task.CompletedTask);
        var late = WebRequest.Get(LoopbackServer.Url);
        late.timeout = 1;
        var stopped = WebRequest.Get(LoopbackServer.Url);
        // Under Linux, writes to /dev/full fail for lack of space. The source is a file that
        // surely exists, so the failure comes from the handler's side.
        var full = new WebRequest($"file://{typeof(WebRequest).Assembly.Location}", "GET", new FileDownloadHandler("/dev/full"));
        var requests = new[] { late, stopped, full, WebRequest.Get($"http://127.0.0.1:{LocalServer.FreePort()}/"),
            WebRequest.Get("no address"), WebRequest.Get("file:///none") };
        foreach (var request in requests) request.Send();
        stopped.Abort();
        foreach (var request in requests)
        {
            Spin(request);
            Assert.False(string.IsNullOrEmpty(request.error));
            // A failed write is a processing error and a missing file a protocol error. Timeout,
            // abort, a port without a listener and an unusable address all count as connection
            // errors.
            Assert.Equal(request == full ? WebRequestResult.DataProcessingError
                : request == requests[^1] ? WebRequestResult.ProtocolError : WebRequestResult.ConnectionError, request.result);
        }
        Assert.Equal("No full answer within 1 s", late.error);
    }

    [Fact]
    public void Files_and_packages_are_fetched_by_their_plain_path()
    {
        // The name holds a blank, "%20" and "#", which must be taken literally and not as parts of
        // a URL. The folder ends in "!", so "!/" occurs twice in the jar address and the first one
        // does not mark the end of the package.
        string odd = $"{_folder}/a %20#b.txt", package = $"{System.IO.Directory.CreateDirectory($"{_folder}/Games!")}/base.apk";
        System.IO.File.WriteAllText(odd, "plain");
        using (var zip = ZipFile.Open(package, ZipArchiveMode.Create))
        using (var writer = new StreamWriter(zip.CreateEntry("assets/c.txt").Open())) writer.Write("packed");

        (string, string)[] files =
            [($"file://{odd}", "plain"), ($"jar:file://{package}!/assets/c.txt", "packed"), ($"jar:file://{package}!/assets/none", "")];
        foreach (var (url, text) in files)
        {
            using var fetch = new FetchObject(url);
            while (!fetch.isDone) Thread.Yield();
            Assert.Equal(text, fetch.text);
            // The missing entry gives an empty text together with an error; the other two give
            // their text and no error.
            Assert.Equal(text == "", fetch.error != "");
        }
    }

    [Fact]
    public void Bundle_is_made_from_the_answer_when_asked_for()
    {
        System.IO.File.WriteAllBytes(File, SampleBundle.Make(("t.txt", "text")));
        var handler = new BundleDownloadHandler { autoLoadAssetBundle = false };
        using (var request = new WebRequest($"file://{File}", "GET", handler))
        {
            request.Send();
            Spin(request);
            // Takes the handler away from the request, so that it outlives the request's disposal
            // and can still be asked for the bundle.
            request.downloadHandler = null;
        }
        var bundle = handler.assetBundle!;
        // The second question must return the same bundle and not build another from the bytes.
        Assert.Same(bundle, handler.assetBundle);
        Assert.Equal("text", bundle.Read("t.txt"));
        bundle.Unload(true);
    }

    /// <summary>
    /// Yields without stepping the host, so a request that needed a frame to finish would be
    /// noticed here.
    /// </summary>
    static void Spin(WebRequest request)
    {
        while (!request.isDone) Thread.Yield();
    }
}
