using System.Threading;

namespace Morvek.Base;

// Each thread decides for itself which kinds of its entries carry a call stack: bit (1 << kind).
partial class LogFile
{
    /// <summary>Every kind but plain entries.</summary>
    public const int DefaultStackTraceMask = 23;

    readonly ThreadLocal<int> m_stackTraceEnableMask = new(static () => DefaultStackTraceMask);

    public int stackTraceEnableMask => m_stackTraceEnableMask.Value;

    public bool CheckStackTraceEnabled(EngineLogType type) => (stackTraceEnableMask & 1 << (int)type) != 0;

    /// <summary>Returns the mask as it was.</summary>
    public int EnableStackTrace(EngineLogType type, bool enable) =>
        SetStackTraceEnableMask(SetStackTraceEnableMask(stackTraceEnableMask, type, enable));

    /// <summary>Returns the mask as it was.</summary>
    public int SetStackTraceEnableMask(int mask)
    {
        int previous = stackTraceEnableMask;
        m_stackTraceEnableMask.Value = mask;
        return previous;
    }

    public static int SetStackTraceEnableMask(int mask, EngineLogType type, bool enable) =>
        enable ? mask | 1 << (int)type : mask & ~(1 << (int)type);
}
