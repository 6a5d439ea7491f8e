/*
 * Keeps two measurements going between console calls: the longest frame and the bytes allocated.
 * Asking for one starts its next span, so two callers of the same command shorten each other's
 * spans.
 */
using System;
using System.Globalization;
using Engine;
using Morvek.Base;

namespace PlumeGame;

// Whether the game runs without a stall, and leaves nothing to the garbage collector that could cause one.
partial class ConsoleCommands
{
    static readonly Action s_watchFrames = static () => s_longestFrame = MathF.Max(s_longestFrame, Time.unscaledDeltaTime);
    static float s_longestFrame;
    static bool s_isWatching;
    static long s_allocated;

    [ConsoleMethod("slowest", "Tells how many milliseconds the longest frame took since this was asked the last time")]
    public static string TellSlowestFrame()
    {
        const int MillisecondsPerSecond = 1000;
        // Frames are watched only from the first call on; a registration that gives false is tried
        // again at the next call.
        s_isWatching = s_isWatching || EngineUtils.RegisterGlobalPreUpdate(s_watchFrames, 0);
        (float longest, s_longestFrame) = (s_longestFrame, 0);
        return (longest * MillisecondsPerSecond).ToString("0.0", CultureInfo.InvariantCulture);
    }

    [ConsoleMethod("garbage", "Tells how many bytes were allocated, on all threads, since this was asked the last time")]
    public static string TellGarbage()
    {
        // Zero at the first call, which therefore reports everything since the process started.
        long before = s_allocated;
        s_allocated = GC.GetTotalAllocatedBytes(precise: true);
        return (s_allocated - before).ToString(CultureInfo.InvariantCulture);
    }
}
