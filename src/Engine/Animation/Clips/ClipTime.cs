using System;

namespace Engine;

/// <summary>Where in a clip a running time lies.</summary>
static class ClipTime
{
    internal static float Wrap(float time, float length, WrapMode mode) => length <= 0 ? 0 : mode switch
    {
        WrapMode.Loop => time - MathF.Floor(time / length) * length,
        WrapMode.PingPong => length - MathF.Abs(time - MathF.Floor(time / (2 * length)) * 2 * length - length),
        _ => Math.Clamp(time, 0, length),
    };
}
