using System;
using System.Text;
using Engine;

namespace Morvek.Base;

/// <summary>Time and frame at the head of a log entry. Any thread.</summary>
static class LogTime
{
    sealed record Cached(long Ticks, byte[] Utf8);

    static volatile Cached s_cached = Make(Environment.TickCount64);

    /// <summary>The local time. Its text is made anew every 10 ms at most.</summary>
    public static ReadOnlySpan<byte> Now
    {
        get
        {
            long ticks = Environment.TickCount64;
            if (ticks - s_cached.Ticks >= 10) s_cached = Make(ticks);
            return s_cached.Utf8;
        }
    }

    static Cached Make(long ticks) => new(ticks, Encoding.UTF8.GetBytes(LogFile.Timestamp.Now().formatedDateTime!));

    /// <summary>The frame to show on entries of the calling thread; -1 for none.</summary>
    public static int Frame => MainThread.IsCurrent && Application.isPlaying ? Time.frameCount : -1;
}
