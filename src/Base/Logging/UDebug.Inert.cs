/*
 * Keeps a profiler switch beside the engine's own and forwards a pause; the remaining members are
 * empty or give constants.
 */
using System;
using Engine;

namespace Morvek.Base;

// What only the authoring tool and its profiler do something with.
partial class UDebug
{
    static bool? _profilerEnabled;

    /// <summary>
    /// Both flags must be on. The cached one is taken from the engine at first use unless
    /// SetProfilerEnabled came before; setting only it to true while the engine's is off still
    /// gives false.
    /// </summary>
    public static bool profilerEnabled => (_profilerEnabled ??= Profiler.enabled) && Profiler.enabled;

    public static void SetProfilerEnabled(bool enable, bool withEngineAPI)
    {
        if (withEngineAPI) Profiler.enabled = enable;
        _profilerEnabled = enable;
    }

    /// <summary>Asks the engine to pause.</summary>
    public static void Break() => Debug.Break();

    public static void MessageBox(string s) { }
    public static void BreakPoint() { }
    public static void NoAction(string? msg) { }
    public static void NoActionException(Exception e) { }
    public static void ShowCallStack() { }

    public readonly struct FrameGapTimeScope : IDisposable
    {
        public FrameGapTimeScope(int scale) { }

        public double value => 0;
        public int scale => 1;

        public static FrameGapTimeScope New(int scale) => new(scale);
        public void Reset() { }
        public void Dispose() { }
    }
}
