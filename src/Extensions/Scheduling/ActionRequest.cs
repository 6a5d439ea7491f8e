using System;
using System.Collections.Generic;

namespace Morvek.Modules.Downloader;

/// <summary>Runs an action in a later frame.</summary>
public sealed class ActionRequest : Request
{
    static readonly Queue<ActionRequest> s_finished = [];

    public Action? action;

    /// <summary>The object is used again once it has completed.</summary>
    public static ActionRequest CallAsync(Action action)
    {
        if (!s_finished.TryDequeue(out ActionRequest? request)) request = new ActionRequest();
        request.Reset();
        request.action = action;
        request.SendRequest();
        return request;
    }

    protected override void OnStart()
    {
        action?.Invoke();
        SetResult(Result.Success, null);
    }

    protected override void OnTold() => s_finished.Enqueue(this);
}
