using System;
using Engine;

namespace Morvek.Core;

/// <summary>Sets the time of an animation without running past its end.</summary>
public static class AnimationPlayer
{
    /// <summary>The wrap mode of an animation state. A clip without one plays once.</summary>
    public static WrapMode FixWrapMode(AnimationState? state, out float length)
    {
        length = state?.clip != null ? state.clip.length : -1;
        if (state == null) return WrapMode.Once;
        if (state.wrapMode != WrapMode.Default || state.clip == null) return state.wrapMode;
        if (state.clip.wrapMode == WrapMode.Default) state.clip.wrapMode = WrapMode.Once;
        return state.clip.wrapMode;
    }

    public static void SetNewTimeToAnimStateSafe(AnimationState state, float time)
    {
        WrapMode mode = FixWrapMode(state, out float length);
        state.time = length > 0 && mode is WrapMode.Once or WrapMode.ClampForever ? Math.Clamp(time, 0, length) : time;
    }
}
