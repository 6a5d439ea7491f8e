using Morvek.Base;

namespace Morvek.Core;

public static partial class DeferredActionQueue
{
    public static ID64 GenAsyncID()
    {
        if (_reuseId.Value == 0) return AsyncID.GenID(_AsyncSubsystemID);
        (ID64 reserved, _reuseId) = (_reuseId, default);
        return reserved;
    }

    public static bool IsAsyncIDSubsystemMatch(ID64 id) => id.Value != 0 && AsyncID.GetSubsystemID(id) == _AsyncSubsystemID;

    public static bool Cancel(ID64 id) => Cancel(ref id);

    /// <summary>True when the action was still waiting. The caller's id is cleared, unless it is of another subsystem.</summary>
    public static bool Cancel(ref ID64 id)
    {
        if (IsForeign(id)) return false;
        ref ExcAction record = ref Find(id, out bool isFound);
        id = default;
        if (!isFound) return false;
        record.id = default;
        record.closure.Reset();
        return true;
    }

    public static bool Expire(ID64 id) => Expire(ref id);

    /// <summary>The action waits no longer for a frame with time to spare; a task runs once more at most.</summary>
    public static bool Expire(ref ID64 id)
    {
        if (IsForeign(id)) return false;
        ref ExcAction record = ref Find(id, out bool isFound);
        id = default;
        if (!isFound) return false;
        (record.waitUntilMaxFrame, record.waitUntilMaxTime) = (0, 0);
        return true;
    }

    public static bool? IsAlive(ID64 id) => IsAlive(ref id);

    /// <summary>Null for an id of another subsystem. The caller's id is cleared when its action is gone.</summary>
    public static bool? IsAlive(ref ID64 id)
    {
        if (IsForeign(id)) return null;
        Find(id, out bool isFound);
        if (!isFound) id = default;
        return isFound;
    }

    public static ID64 GetCurrentActionId() => _curActionQueueIndex >= 0 ? _curId : default;
    public static UpdateType GetCurrentActionCallType() => _curCallType;
    public static string? GetCurrentActionDebugCallStack() => _curExcActionCallStack;

    /// <summary>Ends the running action and hands its id to the next one posted, so that whoever holds the id can still cancel the chain.</summary>
    public static ID64 LinkToNextAction()
    {
        if (_curQueue == null || _curActionQueueIndex < 0 || _curId.Value == 0 || _reuseId.Value != 0) return default;
        ref ExcAction record = ref _curQueue.InternalData[_curActionQueueIndex];
        (_reuseId, record.id) = (record.id, default);
        record.closure.Reset();
        return _reuseId;
    }

    public static ID64 SetNextActionId(ID64 id)
    {
        if (_reuseId.Value != 0) return default;
        return _reuseId = id;
    }

    public static void SetNextActionNameId(int id) => _curExcActionNameId = id;

    /// <summary>A failure of the next action posted is logged with the place that posted it. Debugging only: it costs.</summary>
    public static void MarkNextActionWithDebugCallStack() => _isStackWanted = UDebug.enabled;

    static void _RecordActionDebugCallStack(ref ExcAction record)
    {
        if (_isStackWanted && UDebug.enabled) record.callStack = AssetObject.AppendExtraStackInfo(UDebug.GetCallStack(4));
        _isStackWanted = false;
    }

    static bool IsForeign(ID64 id) => id.Value != 0 && !IsAsyncIDSubsystemMatch(id);

    static ref ExcAction Find(ID64 id, out bool isFound)
    {
        isFound = id.Value != 0;
        if (isFound)
        {
            for (int list = 0; list < UpdateTypeCount * 2; list++)
            {
                Fx.List<ExcAction> records = list < UpdateTypeCount ? m_excActions[list] : m_excDeferredActions[list - UpdateTypeCount];
                for (int i = 0; i < records.Count; i++)
                {
                    if (records.InternalData[i].id.Value == id.Value) return ref records.InternalData[i];
                }
            }
        }
        isFound = false;
        return ref System.Runtime.CompilerServices.Unsafe.NullRef<ExcAction>();
    }
}
