using System;
using Engine;
using Morvek.Base;
using Request = Engine.WebRequest;

namespace Morvek.Core.Net;

public static partial class SimpleDownloader
{
    /// <summary>Hands over the finished request, which ends with the callback, or null after the last failed attempt.</summary>
    /// <param name="retry">Further attempts after a failed one.</param>
    /// <param name="owner">Destroyed during the first attempt, it ends the download without a callback.</param>
    /// <param name="timeout">Seconds for each attempt; below 1 it waits without end.</param>
    public static void DownloadAsync(
        string url, Action<string, Request?>? callback, string? postJsonContent = null, int retry = 0, EngineObject? owner = null, int timeout = 0)
    {
        (Request request, WebRequestOperation operation) = StartDownloadFile(url, timeout, postJsonContent);
        PostDownloadAsync(request, operation, callback, postJsonContent, retry, owner);
    }

    /// <inheritdoc cref="DownloadAsync"/>
    /// <summary>Hands over the body, or null after the last failed attempt.</summary>
    public static void DownloadFileAsync(
        string url, Action<string, byte[]?>? callback, string? postJsonContent = null, int retry = 0, EngineObject? owner = null, int timeout = 0) =>
        DownloadAsync(url, WithBody(callback), postJsonContent, retry, owner, timeout);

    /// <summary>Watches a request that was sent.</summary>
    public static void PostDownloadAsync(
        Request request, WebRequestOperation operation, Action<string, Request?>? callback, string? postJsonContent = null, int retry = 0, EngineObject? owner = null)
    {
        string url = request.url;
        // Also one that is gone already ends the download.
        bool hasOwner = owner is not null;
        DeferredActionQueue.PostTask(Watch, -1, 0, DeferredActionQueue.UpdateType.LateUpdate, DeferredActionQueue.TimeType.RealTime);

        bool Watch()
        {
            if (request.isDisposed) return true;
            if (hasOwner && owner == null)
            {
                if (!operation.isDone) ULogFile.Shared.instance.GLog(GroupName, "Request '{0}' aborted: its owner is gone.", url);
                request.Dispose();
                return true;
            }
            if (!operation.isDone) return false;
            using (request) Finish(url, request, callback, postJsonContent, retry);
            return true;
        }
    }

    public static void PostDownloadFileAsync(
        Request request, WebRequestOperation operation, Action<string, byte[]?>? callback, string? postJsonContent = null, int retry = 0, EngineObject? owner = null) =>
        PostDownloadAsync(request, operation, WithBody(callback), postJsonContent, retry, owner);

    static void Finish(string url, Request request, Action<string, Request?>? callback, string? postJsonContent, int retry)
    {
        if (request.result == WebRequestResult.Success)
        {
            ULogFile.Shared.instance.GLog(GroupName, "Request '{0}' succeeded.", url);
            Utils.PCall(callback, url, request, GroupName);
            return;
        }
        ULogFile.Shared.instance.GLogWarning(GroupName, "Request '{0}' failed: {1}, {2}, retry = {3}", url, request.result.ToString(), request.error, retry);
        if (retry > 0) DownloadAsync(url, callback, postJsonContent, retry - 1, null, request.timeout);
        else Utils.PCall(callback, url, null, GroupName);
    }

    static Action<string, Request?> WithBody(Action<string, byte[]?>? callback) => (url, request) => callback?.Invoke(url, request?.downloadHandler?.data);
}
