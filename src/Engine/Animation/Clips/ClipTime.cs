/*
 * Maps a running time, even a negative one or one many rounds long, to a place between 0 and the
 * clip's length.
 */
using System;

namespace Engine;

/// <summary>Where in a clip a running time lies.</summary>
static class ClipTime
{
    /// <summary>
    /// With length 2, PingPong turns 3 into 2 - |3 - 2| = 1.
    /// </summary>
    internal static float Wrap(double time, float length, WrapMode mode) => length <= 0 ? 0 : mode switch
    {
        WrapMode.Loop => (float)(time - Math.Floor(time / length) * length),
        WrapMode.PingPong => (float)(length - Math.Abs(time - Math.Floor(time / (2.0 * length)) * 2 * length - length)),
        _ => (float)Math.Clamp(time, 0, length),
    };
}
