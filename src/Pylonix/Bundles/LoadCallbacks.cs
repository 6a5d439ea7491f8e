using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>The callbacks that wait for an asset, in the order of their requests.</summary>
sealed class LoadCallbacks
{
    readonly List<Callback> _waiting = [];
    int _delivered;

    readonly record struct Callback(ID64 id, Action<HandleRef<AssetObject>, object?>? done, object? context, long startTime);

    internal bool isEmpty => _waiting.Count == 0;

    internal void Add(ID64 id, Action<HandleRef<AssetObject>, object?>? done, object? context) =>
        _waiting.Add(new Callback(id, done, context, Utils.GetSystemTicksMS64()));

    internal bool Remove(ID64 id)
    {
        // During the delivery, callbacks that were called already count as removed.
        int index = _waiting.FindIndex(_delivered, waiting => waiting.id == id);
        if (index < 0) return false;
        _waiting.RemoveAt(index);
        return true;
    }

    /// <summary>Calls everybody whose id is still known. A failure is logged and stops nobody else.</summary>
    internal void Deliver(Func<HandleRef<AssetObject>> take, Dictionary<ID64, ABMLoadRequest> ids, string path)
    {
        while (_delivered < _waiting.Count)
        {
            Callback next = _waiting[_delivered++];
            if (!ids.Remove(next.id)) continue;
            try
            {
                next.done?.Invoke(take(), next.context);
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
            BaseLoadReq.WarnIfLate("ABMLoadRequest.ABMCallback", next.startTime, AssetBundleManager.ABMCallback_LatencyMaxTimeMS, path);
        }
        Clear(ids);
    }

    internal void Clear(Dictionary<ID64, ABMLoadRequest> ids)
    {
        foreach (Callback waiting in _waiting) ids.Remove(waiting.id);
        _waiting.Clear();
        _delivered = 0;
    }
}
