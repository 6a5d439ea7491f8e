/*
 * Computes the tints that ColorModAddon exposes as its colour. The two flashing ones read a curve,
 * time and power from the settings as each flash begins, then count the time left down in
 * OnUpdate. The other two set a fixed colour on start and on reflush, and last until stopped, as
 * the inherited OnUpdate returns true.
 */
using System;
using Engine;
using Morvek.Core;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>The brightness of a hit over its time, as the game's settings are when it begins.</summary>
readonly struct Flash
{
    readonly AnimationCurve _curve;
    readonly float _curveTime, _power;

    /// <summary>Seconds.</summary>
    internal readonly float Time;

    public Flash()
    {
        UConfig? settings = UConfig.sharedInstance;
        _curve = settings?.GetValue("Monster_Blink_Curve", GlobalDefine.curve01) ?? GlobalDefine.curve01;
        // The time of the last key, or 1 if the curve is empty or ends at 0 or before; ColorAt
        // stretches this span over the flash.
        _curveTime = _curve.length > 0 && _curve[_curve.length - 1].time is > 0 and var end ? end : 1;
        (Time, _power) = (settings?.GetValue("Monster_Blink_Time", 1f) ?? 1, settings?.GetValue("Monster_Blink_Power", 1f) ?? 1);
    }

    /// <summary>The colour when so many seconds are left of the total.</summary>
    internal Color ColorAt(float left, float total)
    {
        // With 0.25 of 1 second left and a curve ending at 2, this evaluates at 1.5. The total
        // must be above 0, as it divides.
        float value = _curve.Evaluate(_curveTime * Math.Clamp(total - left, 0, total) / total) * _power;
        return new Color(value, value, value, value);
    }
}

/// <summary>A single flash.</summary>
public sealed class CMA_Blink(BaseMaterialFSM fsm) : ColorModAddon(fsm, ColorFX.Blink)
{
    Flash _flash;
    float _time;

    protected override void OnStart()
    {
        _flash = new Flash();
        _time = _flash.Time;
    }

    protected override bool OnUpdate(float dt)
    {
        // Ends at once for zero, negative or NaN times, before ColorAt would divide by them.
        if (!(_flash.Time > 0)) return false;
        m_curColor = _flash.ColorAt(_time, _flash.Time);
        _time -= dt;
        return _time > 0;
    }
}

/// <summary>Flashes until it is stopped.</summary>
public sealed class CMA_Flickering(BaseMaterialFSM fsm) : ColorModAddon(fsm, ColorFX.Flickering)
{
    Flash _flash;
    float _time, _total;

    protected override void OnStart() => Begin();

    protected override bool OnUpdate(float dt)
    {
        m_curColor = _flash.ColorAt(_time, _total);
        float over = dt - _time;
        _time -= dt;
        if (over < 0) return true;
        Begin();
        // Carries the overshoot into the new flash: with 0.2 left, a step of 2.5 and a total of 1,
        // over is 2.3 and 0.7 remains. The remainder is below the total, so long steps skip whole
        // flashes.
        _time -= over % _total;
        return true;
    }

    /// <summary>Without a time in the settings a flash takes a second.</summary>
    void Begin()
    {
        _flash = new Flash();
        _time = _total = _flash.Time > 0 ? _flash.Time : 1;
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
