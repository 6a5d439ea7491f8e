using System;
using System.Buffers;
using System.IO;
using System.Net.Http;
using System.Text;
using System.Threading;
using System.Threading.Tasks;

namespace Engine;

public sealed partial class WebRequest
{
    const int PartSize = 1 << 16;

    readonly CancellationTokenSource _cancellation = new();
    /// <summary>Tells the caller's wish from the timeout, which cancels too.</summary>
    volatile bool _isAborted;
    WebRequestOperation? _operation;
    /// <summary>The handlers of the running transfer: the caller may take his out meanwhile.</summary>
    DownloadHandler? _download;
    UploadHandler? _upload;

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
        Handle(() => handler.Begin(answer.IsSuccess, answer.Length));
        byte[] part = ArrayPool<byte>.Shared.Rent(PartSize);
        try
        {
            while (await answer.Body.ReadAsync(part, _cancellation.Token).ConfigureAwait(false) is > 0 and var count)
            {
                _cancellation.Token.ThrowIfCancellationRequested();
                Handle(() => handler.Receive(part.AsSpan(0, count)));
            }
        }
        finally
        {
            ArrayPool<byte>.Shared.Return(part);
        }
        Handle(handler.End);
    }

    /// <summary>Tells a full disk from a broken connection.</summary>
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
