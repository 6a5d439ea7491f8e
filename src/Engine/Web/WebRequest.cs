using System;
using System.Collections.Generic;
using System.Net.Security;

namespace Engine;

/// <summary>
/// One request to a web server, or to a file by "file://" and "jar:file://". The transfer runs on threads of its own and ends also
/// while the main thread does nothing but ask <see cref="isDone"/>.
/// </summary>
public sealed partial class WebRequest : CustomYieldInstruction, IDisposable
{
    readonly Dictionary<string, string> _headers = new(StringComparer.OrdinalIgnoreCase);

    public WebRequest(string url, string method = "GET", DownloadHandler? downloadHandler = null, UploadHandler? uploadHandler = null) =>
        (this.url, this.method, this.downloadHandler, this.uploadHandler) = (url, method, downloadHandler, uploadHandler);

    public string url { get; set; }
    public string method { get; set; }

    /// <summary>Whole seconds for the entire request; 0 waits without end.</summary>
    public int timeout { get; set; }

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
        isDisposed = true;
        Abort();
        if (disposesDownloadHandler) downloadHandler?.Dispose();
        if (disposesUploadHandler) uploadHandler?.Dispose();
        if (disposesCertificateHandler) certificateHandler?.Dispose();
    }
}
