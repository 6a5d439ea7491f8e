using System;
using Engine;
using Morvek.Core;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>The brightness of a hit over its time, from the game's settings.</summary>
static class BlinkSettings
{
    static AnimationCurve? _Curve;
    static float _CurveTime, _Time, _Power;

    internal static AnimationCurve Curve => _Curve ??= UConfig.sharedInstance?.GetValue("Monster_Blink_Curve", GlobalDefine.curve01) ?? GlobalDefine.curve01;
    /// <summary>Seconds; a setting of 0 or less is read again each time.</summary>
    internal static float TotalTime => _Time > 0 ? _Time : _Time = UConfig.sharedInstance?.GetValue("Monster_Blink_Time", 1f) ?? 1;
    static float Power => _Power > 0 ? _Power : _Power = UConfig.sharedInstance?.GetValue("Monster_Blink_Power", 1f) ?? 1;
    static float CurveTime => _CurveTime > 0 ? _CurveTime : _CurveTime = Curve.length > 0 ? Curve[Curve.length - 1].time : 1;

    /// <summary>The colour with so many seconds left of so many.</summary>
    internal static Color ColorAt(float left, float total)
    {
        float value = Curve.Evaluate(CurveTime * Math.Clamp(total - left, 0, total) / total) * Power;
        return new Color(value, value, value, value);
    }
}

/// <summary>A single flash.</summary>
public sealed class CMA_Blink(BaseMaterialFSM fsm) : ColorModAddon(fsm, ColorFX.Blink)
{
    float m_time;

    protected override void OnStart() => m_time = BlinkSettings.TotalTime;

    protected override bool OnUpdate(float dt)
    {
        float total = BlinkSettings.TotalTime;
        if (!(total > 0)) return false;
        m_curColor = BlinkSettings.ColorAt(m_time, total);
        m_time -= dt;
        return m_time > 0;
    }
}

/// <summary>Flashes until it is stopped.</summary>
public sealed class CMA_Flickering(BaseMaterialFSM fsm) : ColorModAddon(fsm, ColorFX.Flickering)
{
    float m_time;

    static float TotalTime => BlinkSettings.TotalTime is > 0 and float time ? time : 1;

    protected override void OnStart() => m_time = TotalTime;

    protected override bool OnUpdate(float dt)
    {
        float total = TotalTime;
        m_curColor = BlinkSettings.ColorAt(m_time, total);
        m_time -= dt;
        if (m_time <= 0) m_time = total + m_time % total;
        return true;
    }
}

public sealed class CMA_Poisoned(BaseMaterialFSM fsm) : ColorModAddon(fsm, ColorFX.Poisoned)
{
    protected override void OnStart() => OnReflush();
    protected override void OnReflush() => m_curColor = new Color(0.6f, 1, 0.16f, 1);
}

public sealed class CMA_Frozen(BaseMaterialFSM fsm) : ColorModAddon(fsm, ColorFX.Frozen)
{
    protected override void OnStart() => OnReflush();
    protected override void OnReflush() => m_curColor = new Color(0.5f, 0.7f, 1, 1);
}
