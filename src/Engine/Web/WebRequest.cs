using System;
using System.Buffers;
using System.Collections.Generic;
using System.IO;
using System.Net.Http;
using System.Net.Security;
using System.Text;
using System.Threading;
using System.Threading.Tasks;

namespace Engine;

/// <summary>
/// One request to a web server, or to a file by "file://" and "jar:file://". The transfer runs on threads of its own and ends also
/// while the main thread does nothing but ask <see cref="isDone"/>.
/// </summary>
public sealed class WebRequest : CustomYieldInstruction, IDisposable
{
    const int PartSize = 1 << 16;

    readonly Dictionary<string, string> _headers = new(StringComparer.OrdinalIgnoreCase);
    readonly CancellationTokenSource _cancellation = new();
    WebRequestOperation? _operation;

    // The running transfer. It has the handlers to itself: the caller may take his out meanwhile.
    DownloadHandler? _download;
    UploadHandler? _upload;
    WebAnswer? _answer;
    long _uploaded;
    volatile bool _isDone;
    /// <summary>True when the caller aborted the request; a timeout cancels it, too.</summary>
    volatile bool _isAborted;

    public WebRequest(string url, string method = "GET", DownloadHandler? downloadHandler = null, UploadHandler? uploadHandler = null) =>
        (this.url, this.method, this.downloadHandler, this.uploadHandler) = (url, method, downloadHandler, uploadHandler);

    public string url { get; set; }
    public string method { get; set; }

    /// <summary>Whole seconds for the entire request; 0 waits without end.</summary>
    public int timeout { get; set; }

    /// <summary>Most bytes that the answer may have; a larger one ends the request with an error. Null leaves it to the handler.</summary>
    public long? sizeLimit { get; set; }

    /// <summary>None sends no body.</summary>
    public UploadHandler? uploadHandler { get; set; }

    /// <summary>None drops the answer's body. A handler taken out before the request is disposed lives on.</summary>
    public DownloadHandler? downloadHandler { get; set; }

    /// <summary>Decides on the certificates of all requests without a handler of their own; none makes the standard check. Called on any thread.</summary>
    public static RemoteCertificateValidationCallback? certificateCheck { get; set; }

    /// <summary>None makes the check of all requests.</summary>
    public CertificateHandler? certificateHandler { get; set; }

    /// <summary>Turned off for handlers that several requests share.</summary>
    public bool disposesCertificateHandler { get; set; } = true;
    public bool disposesDownloadHandler { get; set; } = true;
    public bool disposesUploadHandler { get; set; } = true;

    public bool isDisposed { get; private set; }

    public override bool keepWaiting => !isDone;

    public static WebRequest Get(string url) => new(url, "GET", new BufferDownloadHandler());
    public static WebRequest GetAssetBundle(string url) => new(url, "GET", new BundleDownloadHandler());
    public static WebRequest Head(string url) => new(url, "HEAD");
    public static WebRequest Put(string url, ReadOnlySpan<byte> data) => new(url, "PUT", new BufferDownloadHandler(), new UploadHandler(data));
    public static WebRequest Post(string url, UploadHandler? body) => new(url, "POST", new BufferDownloadHandler(), body);
    public static WebRequest Post(string url, IEnumerable<KeyValuePair<string, string>> fields) => Post(url, UploadHandler.Form(fields));

    /// <summary>Null takes the header out.</summary>
    public void SetRequestHeader(string name, string? value)
    {
        if (value == null) _headers.Remove(name);
        else _headers[name] = value;
    }

    public string? GetRequestHeader(string name) => _headers.GetValueOrDefault(name);

    /// <summary>Any thread.</summary>
    public bool isDone => _isDone;

    public WebRequestResult result { get; private set; }

    /// <summary>Null as long as nothing failed; never empty otherwise.</summary>
    public string? error { get; private set; }

    /// <summary>0 without an answer.</summary>
    public int responseCode => _answer?.Code ?? 0;

    public ulong uploadedBytes => (ulong)_uploaded;

    /// <summary>With a file handler never more than the file holds.</summary>
    public ulong downloadedBytes => (ulong)(_download?.Report() ?? 0);

    /// <summary>From 0 to 1; 0 until the end when the server does not say how much there is.</summary>
    public float downloadProgress => _isDone ? 1 : Share(_download?.Count ?? 0, _answer?.Length ?? 0);

    public float uploadProgress => _isDone ? 1 : Share(_uploaded, _upload?.data.Length ?? 0);

    public string? GetResponseHeader(string name) => _answer?.Headers.GetValueOrDefault(name);

    /// <summary>Null without an answer.</summary>
    public Dictionary<string, string>? GetResponseHeaders() => _answer != null ? new(_answer.Headers) : null;

    static float Share(long part, long whole) => whole > 0 ? (float)part / whole : 0;

    /// <summary>Starts the transfer. Once only; later calls return the same operation.</summary>
    public WebRequestOperation Send()
    {
        if (_operation != null) return _operation;
        ObjectDisposedException.ThrowIf(isDisposed, this);
        (_download, _upload) = (downloadHandler, uploadHandler);
        _operation = new WebRequestOperation(this);
        if (timeout > 0) _cancellation.CancelAfter(TimeSpan.FromSeconds(timeout));
        Task.Run(async () =>
        {
            var (outcome, message) = await Transfer().ConfigureAwait(false);
            _cancellation.CancelAfter(Timeout.Infinite);
            _download?.Close();
            (result, error) = (outcome, message);
            _isDone = true;
            MainThread.Post(_operation.Complete);
        });
        return _operation;
    }

    /// <summary>Breaks a running transfer off; it ends with an error soon after.</summary>
    public void Abort()
    {
        _isAborted = true;
        _cancellation.Cancel();
    }

    /// <summary>Breaks a running transfer off and ends the handlers. A second call does nothing.</summary>
    public void Dispose()
    {
        if (isDisposed) return;
        isDisposed = _isAborted = true;
        // Before the transfer hears of it: at its end it closes the file, and that could not be cut any more.
        if (disposesDownloadHandler) downloadHandler?.Dispose();
        _cancellation.Cancel();
        if (disposesUploadHandler) uploadHandler?.Dispose();
        if (disposesCertificateHandler) certificateHandler?.Dispose();
    }

    async Task<(WebRequestResult, string?)> Transfer()
    {
        try
        {
            using var answer = await Open(_cancellation.Token).ConfigureAwait(false);
            _answer = answer;
            await Receive(answer).ConfigureAwait(false);
            return answer.IsSuccess ? (WebRequestResult.Success, null) : (WebRequestResult.ProtocolError, $"HTTP/1.1 {answer.Code} {answer.Reason}");
        }
        catch (DownloadException failure)
        {
            return (WebRequestResult.DataProcessingError, failure.Message);
        }
        catch (OperationCanceledException)
        {
            return (WebRequestResult.ConnectionError, _isAborted || timeout <= 0 ? "Request aborted" : $"No full answer within {timeout} s");
        }
        catch (Exception failure)
        {
            return (WebRequestResult.ConnectionError, failure.InnerException is { } cause ? $"{failure.Message} ({cause.Message})" : failure.Message);
        }
    }

    Task<WebAnswer> Open(CancellationToken token)
    {
        if (LocalFiles.Open(url) is { } file) return Task.FromResult(file);
        var message = new HttpRequestMessage(new HttpMethod(method), url);
        if (_upload != null) message.Content = new CountingContent(_upload, count => Volatile.Write(ref _uploaded, count));
        foreach (var (name, value) in _headers)
        {
            if (message.Headers.TryAddWithoutValidation(name, value) || message.Content == null) continue;
            message.Content.Headers.Remove(name);
            message.Content.Headers.TryAddWithoutValidation(name, value);
        }
        return WebConnections.Send(message, certificateHandler, token);
    }

    async Task Receive(WebAnswer answer)
    {
        var handler = _download;
        if (handler == null) return;
        if (answer.Headers.TryGetValue("Content-Type", out string? type)) handler.Encoding = FindEncoding(type);
        long limit = sizeLimit ?? handler.UsualLimit, taken = 0;
        if (answer.IsSuccess && answer.Length > limit) throw TooLarge(limit);
        Handle(() => handler.Begin(answer.IsSuccess, answer.Length));
        byte[] part = ArrayPool<byte>.Shared.Rent(PartSize);
        try
        {
            while (await answer.Body.ReadAsync(part, _cancellation.Token).ConfigureAwait(false) is > 0 and var count)
            {
                _cancellation.Token.ThrowIfCancellationRequested();
                taken += count;
                if (taken > limit && answer.IsSuccess) throw TooLarge(limit);
                // The body of an error answer is cut at the limit.
                if (taken > limit) break;
                Handle(() => handler.Receive(part.AsSpan(0, count)));
            }
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(part);
        }
        if (_isAborted) throw new OperationCanceledException();
        Handle(handler.End);
    }

    DownloadException TooLarge(long limit) => new($"The answer of '{url}' is larger than the {limit} bytes that it may have");

    /// <summary>Marks failures of the handler, such as a full disk, so that they are not taken for a broken connection.</summary>
    static void Handle(Action action)
    {
        try
        {
            action();
        }
        catch (Exception failure)
        {
            throw new DownloadException(failure.Message);
        }
    }

    static Encoding FindEncoding(string contentType)
    {
        int start = contentType.IndexOf("charset=", StringComparison.OrdinalIgnoreCase);
        if (start < 0) return Encoding.UTF8;
        try
        {
            return Encoding.GetEncoding(contentType[(start + "charset=".Length)..].Split(';')[0].Trim(' ', '"'));
        }
        catch (ArgumentException)
        {
            return Encoding.UTF8;
        }
    }

    sealed class DownloadException(string message) : IOException(message);
}

public enum WebRequestResult { InProgress = 0, Success = 1, ConnectionError = 2, ProtocolError = 3, DataProcessingError = 4 }

/// <summary>A running web request.</summary>
public sealed class WebRequestOperation : AsyncOperation
{
    internal WebRequestOperation(WebRequest request) => this.request = request;

    public WebRequest request { get; }

    /// <summary>True as soon as the transfer has ended; <see cref="AsyncOperation.completed"/> is raised in the frame after that.</summary>
    public override bool isDone => request.isDone;

    public override float progress => request.downloadProgress;
}
