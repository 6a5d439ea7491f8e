/*
 * Drives a model's opacity while one of three timed effects is active, then lets the base class
 * change to Normal. Entering the state picks its shader and starts the timeline at 0; updates add
 * to it and send white with the new Alpha to the materials. The subclasses supply Alpha as a
 * function of m_timeline. Commit sends shader and opacity again without touching the timeline, so
 * a fade goes on where it was.
 */
using System;
using Engine;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>The model becomes more or less see-through over its time.</summary>
public abstract class FadingState(StateId id, float time) : MaterialTransitionState(id, StateId.Normal)
{
    protected float m_timeline;

    /// <summary>The current opacity.</summary>
    protected abstract float Alpha { get; }

    public override void Commit()
    {
        m_fsm!.ChangeShaderState((StateId)m_id, -1);
        CommitAlpha();
    }

    public override void OnRefresh()
    {
        // Timeline and countdown restart together, or the change to Normal would come before or
        // after the fade's end.
        m_timeline = 0;
        ResetTransitionTimer();
        CommitAlpha();
    }

    protected override float GetTransitionTime() => time;

    protected override bool OnEnable()
    {
        m_fsm!.ChangeShaderState((StateId)m_id, -1);
        OnRefresh();
        return true;
    }

    protected override bool OnUpdate(float _dt)
    {
        m_timeline += _dt;
        CommitAlpha();
        return true;
    }

    protected virtual void CommitAlpha() => m_fsm!.CommitStateColor(new Color(1, 1, 1, Alpha));
}

public sealed class MFX_FadeIn() : FadingState(StateId.FadeIn, FadeTime)
{
    public const float FadeTime = 2;

    protected override float Alpha => Math.Clamp(m_timeline / FadeTime, 0, 1);
}

public sealed class MFX_FadeOut() : FadingState(StateId.FadeOut, FadeTime)
{
    public const float FadeTime = 2;

    protected override float Alpha => 1 - Math.Clamp(m_timeline / FadeTime, 0, 1);
}

/// <summary>Turns grey, then falls to pieces, and is gone for a while.</summary>
public sealed class MFX_Dissolve() : FadingState(StateId.Dissolving, 5)
{
    /// <summary>Seconds.</summary>
    const float __DISSOLVE_GRAYTIME = 1, __DISSOLVE_DISSTIME = 1;

    protected override float Alpha => GetDissolveAlpha(m_timeline);

    /// <summary>
    /// Opacity is 1 for the first second and falls during the next: t = 1.5 gives 1 - 0.5 = 0.5.
    /// From 2 until the state ends at 5 it stays 0.
    /// </summary>
    public static float GetDissolveAlpha(float t) => 1 - Math.Clamp((t - __DISSOLVE_GRAYTIME) / __DISSOLVE_DISSTIME, 0, 1);

    protected override void CommitAlpha()
    {
        m_fsm!.CommitPropsToShaders(ShaderFactory._DissolveTimeline, m_timeline, -1);
        base.CommitAlpha();
    }
}
