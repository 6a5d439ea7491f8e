using System;

namespace Morvek.Modules.PatchSystem;

/// <summary>
/// The part of a frame that a routine may use for short steps of which there can be thousands, such as moving a file. The loading screen still moves, and
/// nobody waits a frame for each step.
/// </summary>
readonly struct FrameShare
{
    const long MostMS = 10;

    readonly long _start = Environment.TickCount64;

    public FrameShare() { }

    internal bool IsUsedUp => Environment.TickCount64 - _start >= MostMS;
}
