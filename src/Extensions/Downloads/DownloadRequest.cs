using System;
using System.IO;
using System.Threading;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Modules.Downloader;

/// <summary>
/// Fetches one file. What an earlier attempt left is completed, also that of an earlier run of the program, and only a file of the
/// right size and digest counts as downloaded. Main thread.
/// </summary>
public sealed class DownloadRequest : DownloadRequestBase
{
    public IDownloadHandler? handler;
    /// <summary>Called once.</summary>
    public Action<DownloadRequest>? completed;
    /// <summary>Called every frame of the transfer.</summary>
    public Action<DownloadRequest>? updated;
    public DownloadContent content = new();

    /// <summary>Whether the request was given up because the server sent nothing.</summary>
    internal bool isServerSilent { get; private set; }

    public string url => content.url;
    public string savePath => content.savePath;

    public void SendRequest() => Downloader.Enqueue(this);

    public void Start()
    {
        if (status == Status.Progressing) return;
        downloadedBytes = content.GetDownloadedBytes();
        downloadSize = content.size;
        if (content.size > 0 && downloadedBytes >= content.size)
        {
            if (IsWhole())
            {
                content.status = DownloadContent.Status.Downloaded;
                SetResult(Result.Success, DownloadErrors.NothingToDownload);
                return;
            }
            // A file of this length with a wrong digest cannot be completed.
            content.Clear();
            downloadedBytes = 0;
        }
        // A handler may be done within its start.
        status = Status.Progressing;
        OnStart();
    }

    public void OnStart()
    {
        content.status = DownloadContent.Status.Downloading;
        isServerSilent = false;
        handler?.OnStart();
    }

    public override void OnPause(bool paused) => handler?.OnPause(paused);
    public override void OnCancel() => handler?.OnCancel();

    public void Update()
    {
        handler?.Update();
        Utils.PCall(updated, this);
    }

    public void OnGetDownloadSize(ulong size) => downloadSize = content.size = size;

    internal void GiveUp()
    {
        isServerSilent = true;
        SetResult(Result.Failed, string.Format(DownloadErrors.ServerIsSilent, DownloadHandlerUWR.SilenceLimitMS / 1000));
    }

    public override void Retry()
    {
        Reset();
        SendRequest();
    }

    public void Complete()
    {
        content.downloadedBytes = downloadedBytes;
        Action<DownloadRequest>? callback = completed;
        completed = null;
        Utils.PCall(callback, this);
    }

    /// <summary>Cancels the download and deletes the file.</summary>
    public void Clear()
    {
        Cancel();
        (downloadedBytes, progress, bandwidth) = (0, 0, 0);
        content.Clear();
    }

    /// <summary>Blocks the calling thread; a paused request is not waited for.</summary>
    public void WaitForCompletion()
    {
        if (isDone) return;
        if (Assets.IsWebGLPlatform)
        {
            SetResult(Result.Failed, "WaitForCompletion is not supported on WebGL.");
            return;
        }
        if (status == Status.Wait) Start();
        while (status == Status.Progressing)
        {
            Update();
            if (status == Status.Progressing) Thread.Sleep(1);
        }
    }

    /// <summary>Checks the file at the end of a transfer. One that is too short stays for the next attempt; any other wrong one is deleted.</summary>
    public void VerifyContent()
    {
        if (result is Result.Failed or Result.Cancelled) return;
        if (!string.IsNullOrEmpty(error))
        {
            SetResult(Result.Failed, error);
            return;
        }
        if (!File.Exists(savePath))
        {
            SetResult(Result.Failed, DownloadErrors.FileNotExist);
            return;
        }
        ulong length = (ulong)new FileInfo(savePath).Length;
        if (content.size > 0 && length != content.size)
        {
            if (length > content.size) File.Delete(savePath);
            SetResult(Result.Failed, string.Format(DownloadErrors.DownloadSizeMismatch, length, content.size));
            return;
        }
        if (content.hash.Length > 0 && NativeAPI.HashFileMD5(savePath) is var hash && hash != content.hash)
        {
            File.Delete(savePath);
            SetResult(Result.Failed, string.Format(DownloadErrors.DownloadHashMismatch, hash, content.hash));
            return;
        }
        content.status = DownloadContent.Status.Downloaded;
        SetResult(Result.Success, null);
    }

    bool IsWhole() => downloadedBytes == content.size && (content.hash.Length == 0 || NativeAPI.HashFileMD5(savePath) == content.hash);
}
