using System;

namespace Morvek.Modules.Downloader;

/// <summary>Several files that are fetched as one.</summary>
public sealed class DownloadRequestBatch : DownloadRequestBase
{
    /// <summary>Called once.</summary>
    public Action<DownloadRequestBatch>? completed;
    /// <summary>Called every frame of the transfer.</summary>
    public Action<DownloadRequestBatch>? updated;

    public static DownloadRequestBatch Create() => new();
    public void AddContent(DownloadContent content) { }
    public void SendRequest() => SetResult(Result.Success, null);
}
