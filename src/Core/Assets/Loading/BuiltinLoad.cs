using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>A callback that waits for a built-in resource. Without a resource it gets the empty handle, in a later frame.</summary>
sealed class BuiltinLoad(Action<HandleRef<AssetObject>, object?> done, object? context, BuiltinResource? resource)
{
    static readonly Dictionary<ID64, BuiltinLoad> s_waiting = [];

    ID64 _id;
    int _nameId;

    internal static bool IsAnyWaiting => s_waiting.Count > 0;
    internal static bool IsWaiting(ID64 id) => s_waiting.ContainsKey(id);

    /// <summary>Drops the callback. The action in the deferred queue stays, for the caller to cancel. False for an id that is none of these requests.</summary>
    internal static bool Forget(ID64 id)
    {
        bool isKnown = s_waiting.Remove(id, out BuiltinLoad? load);
        load?.End();
        return isKnown;
    }

    internal static void CancelAll()
    {
        foreach ((ID64 id, BuiltinLoad load) in s_waiting)
        {
            DeferredActionQueue.Cancel(id);
            load.End();
        }
        s_waiting.Clear();
    }

    /// <summary>Gives the number of the request.</summary>
    internal ID64 Post(AssetLoadFlag flags, string fullPath)
    {
        _nameId = AssetLoader.NameOf(fullPath);
        DeferredActionQueue.MarkNextActionWithDebugCallStack();
        _id = DeferredActionQueue.PostTask(Poll, type: AssetLoader.AnswerPhase(flags));
        // The deferred queue refuses actions when the game has no frames; then nobody can be called.
        if (_id != ID64.Zero) s_waiting.Add(_id, this);
        else End();
        return _id;
    }

    void End() => resource?.Release();

    bool Poll()
    {
        if (resource is { isDone: false }) return false;
        string? callStack = DeferredActionQueue.GetCurrentActionDebugCallStack();
        // The caller can still cancel the callback by the same id.
        DeferredActionQueue.LinkToNextAction();
        DeferredActionQueue.SetNextActionNameId(_nameId);
        DeferredActionQueue.PostSmoothAction(Answer, callStack, 0, DeferredActionQueue.DefaultSmoothTime, DeferredActionQueue.UpdateType.Current);
        return true;
    }

    void Answer(string? callStack)
    {
        s_waiting.Remove(_id);
        try
        {
            done(resource?.GetRecord(callStack) ?? default, context);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        End();
    }
}
