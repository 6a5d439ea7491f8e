/*
 * Wraps a callback as a queued request that ends within its own start, so it needs no update
 * steps.
 */
using System;

namespace Morvek.Modules.Downloader;

/// <summary>Runs an action in a later frame.</summary>
public sealed class ActionRequest : Request
{
    public Action? action;

    public static ActionRequest CallAsync(Action action)
    {
        var request = new ActionRequest { action = action };
        request.SendRequest();
        return request;
    }

    protected override void OnStart()
    {
        action?.Invoke();
        // Skipped when the action throws; Guard then sets Failed.
        SetResult(Result.Success, null);
    }
}
