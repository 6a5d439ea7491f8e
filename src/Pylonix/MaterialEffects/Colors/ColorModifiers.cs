using System;
using Engine;
using Morvek.Core;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>The brightness of a hit over its time, from the game's settings.</summary>
static class BlinkSettings
{
    static AnimationCurve? s_curve;
    static float s_curveTime, s_time, s_power;

    internal static AnimationCurve Curve => s_curve ??= UConfig.sharedInstance?.GetValue("Monster_Blink_Curve", GlobalDefine.curve01) ?? GlobalDefine.curve01;
    /// <summary>Seconds; a setting of 0 or less is read again each time.</summary>
    internal static float TotalTime => s_time > 0 ? s_time : s_time = UConfig.sharedInstance?.GetValue("Monster_Blink_Time", 1f) ?? 1;
    static float Power => s_power > 0 ? s_power : s_power = UConfig.sharedInstance?.GetValue("Monster_Blink_Power", 1f) ?? 1;
    static float CurveTime => s_curveTime > 0 ? s_curveTime : s_curveTime = Curve.length > 0 ? Curve[Curve.length - 1].time : 1;

    /// <summary>The colour when so many seconds are left of the total.</summary>
    internal static Color ColorAt(float left, float total)
    {
        float value = Curve.Evaluate(CurveTime * Math.Clamp(total - left, 0, total) / total) * Power;
        return new Color(value, value, value, value);
    }
}

/// <summary>A single flash.</summary>
public sealed class CMA_Blink(BaseMaterialFSM fsm) : ColorModAddon(fsm, ColorFX.Blink)
{
    float _time;

    protected override void OnStart() => _time = BlinkSettings.TotalTime;

    protected override bool OnUpdate(float dt)
    {
        float total = BlinkSettings.TotalTime;
        if (!(total > 0)) return false;
        m_curColor = BlinkSettings.ColorAt(_time, total);
        _time -= dt;
        return _time > 0;
    }
}

/// <summary>Flashes until it is stopped.</summary>
public sealed class CMA_Flickering(BaseMaterialFSM fsm) : ColorModAddon(fsm, ColorFX.Flickering)
{
    float _time;

    static float TotalTime => BlinkSettings.TotalTime is > 0 and float time ? time : 1;

    protected override void OnStart() => _time = TotalTime;

    protected override bool OnUpdate(float dt)
    {
        float total = TotalTime;
        m_curColor = BlinkSettings.ColorAt(_time, total);
        _time -= dt;
        if (_time <= 0) _time = total + _time % total;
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
