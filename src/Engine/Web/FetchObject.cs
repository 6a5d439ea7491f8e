using System;

namespace Engine;

/// <summary>A download that starts at once: from a web server, a file or the installed package.</summary>
public sealed class FetchObject : CustomYieldInstruction, IDisposable
{
    readonly WebRequest _request;

    public FetchObject(string url)
    {
        _request = WebRequest.Get(url);
        _request.Send();
    }

    public string url => _request.url;
    public bool isDone => _request.isDone;
    public override bool keepWaiting => !isDone;

    /// <summary>"" as long as nothing failed.</summary>
    public string error => _request.error ?? "";

    public byte[] bytes => _request.downloadHandler!.data;
    public string text => _request.downloadHandler!.text;
    public int bytesDownloaded => (int)_request.downloadedBytes;
    public float progress => _request.downloadProgress;

    public void Dispose() => _request.Dispose();
}
