using System;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Runs callbacks later, in one of three phases of the frame: after frames or seconds, when a frame has time to spare, or every
/// frame until done. Main thread only. A phase without actions costs nothing, ticking allocates nothing.
/// </summary>
public static partial class DeferredActionQueue
{
    public const float DefaultSmoothTime = 0.2f;
    public const int UpdateTypeCount = (int)UpdateType.Count;

    public enum UpdateType
    {
        /// <summary>The phase of the engine callback that is running: late update, or else update.</summary>
        Current = -2,
        Invalid = -1,
        Update = 0,
        PreUpdate = 1,
        LateUpdate = 2,
        Default = LateUpdate,
        Count = 3,
    }

    public enum TimeType { RealTime, ScaledTime }

    static readonly Fx.List<ExcAction>[] m_excActions = [new(16), new(16), new(16)];
    /// <summary>What is posted to a phase while it ticks.</summary>
    static readonly Fx.List<ExcAction>[] m_excDeferredActions = [new(8), new(8), new(8)];
    static readonly Action[] m_ticker = [Tick_Update, Tick_PreUpdate, Tick_LateUpdate];
    static readonly bool[] m_queueLock = new bool[UpdateTypeCount];
    static readonly byte _AsyncSubsystemID = AsyncID.AllocSubsystemID(nameof(_AsyncSubsystemID));

    static ID64 _curId, _reuseId;
    static UpdateType _curCallType = UpdateType.Invalid;
    static bool _isStackWanted;
    static string? _curExcActionCallStack;
    static int _curActionQueueIndex = -1;
    static int _curExcActionNameId;
    static Fx.List<ExcAction>? _curQueue;

    /// <summary>Decides for an action that can wait whether it runs in this frame; without an answer the frame's budget decides.</summary>
    public static Func_ByRef<ExcAction, bool?>? onActionBegin;
    public static Action_ByRef<ExcAction>? onActionEnd;

    static UpdateType Resolve(UpdateType type) => type != UpdateType.Current ? type
        : GlobalStatus.curBehaviourCallType == BehaviourCallType.LateUpdate ? UpdateType.LateUpdate : UpdateType.Update;

    static Fx.List<ExcAction> Incoming(UpdateType type) => (m_queueLock[(int)type] ? m_excDeferredActions : m_excActions)[(int)type];

    /// <summary>An empty record at the end of its list, which counts only after <see cref="_Enqueue"/>.</summary>
    static ref ExcAction _PreAlloc(ref UpdateType type)
    {
        type = Resolve(type);
        ref ExcAction record = ref Incoming(type).PreAdd();
        record = default;
        record.id = GenAsyncID();
        return ref record;
    }

    static ID64 _Enqueue(UpdateType type, ref ExcAction record)
    {
        if (_curExcActionNameId > 0) (record.nameId, _curExcActionNameId) = (_curExcActionNameId, 0);
        bool isIdle = m_excActions[(int)type].Count == 0 && m_excDeferredActions[(int)type].Count == 0;
        if (isIdle && !Register(type))
        {
            ULogFile.Shared.instance.LogError("Register Global{0} failed!", type);
            record = default;
            return default;
        }
        _RecordActionDebugCallStack(ref record);
        Incoming(type).Advance();
        return record.id;
    }

    static bool Register(UpdateType type) => type switch
    {
        UpdateType.Update => EngineUtils.RegisterGlobalUpdate(m_ticker[(int)type], 0),
        UpdateType.PreUpdate => EngineUtils.RegisterGlobalPreUpdate(m_ticker[(int)type], 0),
        _ => EngineUtils.RegisterGlobalLateUpdate(m_ticker[(int)type], 0),
    };

    static bool Unregister(UpdateType type) => type switch
    {
        UpdateType.Update => EngineUtils.UnregisterGlobalUpdate(m_ticker[(int)type], 0),
        UpdateType.PreUpdate => EngineUtils.UnregisterGlobalPreUpdate(m_ticker[(int)type], 0),
        _ => EngineUtils.UnregisterGlobalLateUpdate(m_ticker[(int)type], 0),
    };
}
