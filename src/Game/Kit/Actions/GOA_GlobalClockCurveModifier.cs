using System;
using Engine;
using Morvek.Core;

namespace GOActions;

/// <summary>Lets a clock run slower or faster along a curve. However it ends, the clock gets its own speed back.</summary>
public sealed class GOA_GlobalClockCurveModifier : Behaviour, ISpawnable
{
    [Stored] string m_clockName = "Scene";
    /// <summary>In the game's settings.</summary>
    [Stored] string m_curveId = "";
    [Stored] float m_curveScale = 1, m_timeScaleMin, m_timeScaleMax = 1;
    AnimationCurve? _curCurve;
    string _curCurveId = "";
    GlobalClock? _curClock;
    float _totalTime = 1, _curTime;
    ClockSpeed? _speed;
    /// <summary>As the component woke, before anybody played a curve; null until then.</summary>
    (bool IsOn, string CurveId, float Scale)? _own;

    /// <summary>Whether the clock of that name exists.</summary>
    public bool IsValid()
    {
        if (_curClock == null && !string.IsNullOrEmpty(m_clockName) && Timekeeper.exists) _curClock = Timekeeper.instance.Clock(m_clockName);
        return _curClock != null;
    }

    public bool IsPlayable() => IsValid() && !enabled;

    /// <summary>False without the clock or the curve; what played until then ends, too.</summary>
    /// <param name="curveId">"" is the component's own.</param>
    /// <param name="length">In seconds; 0 takes as long as the curve.</param>
    /// <param name="curveScale">Scales what the curve says.</param>
    public bool Play(string? curveId, float length, float curveScale)
    {
        if (string.IsNullOrEmpty(curveId)) curveId = m_curveId;
        FindCurve(curveId);
        if (!IsValid() || _curCurve == null || _curCurveId != curveId) return enabled = false;
        (_totalTime, _curTime, m_curveScale) = (length > 0 ? length : _curCurve[_curCurve.length - 1].time, 0, curveScale);
        return enabled = true;
    }

    public void Stop() => (_curTime, enabled) = (0, false);

    void Update()
    {
        FindCurve(m_curveId);
        if (_curCurve == null || !IsValid())
        {
            enabled = false;
            return;
        }
        _speed ??= ClockSpeed.Of(_curClock!);
        float part = _totalTime > 0 ? _curTime / _totalTime : 0;
        if (!_speed.Change(this, Math.Min(Math.Max(_curCurve.Evaluate(part) * m_curveScale, m_timeScaleMin), m_timeScaleMax))) return;
        _curTime += Time.deltaTime;
        if (_curTime >= _totalTime) enabled = false;
    }

    /// <summary>Time does not run slowly for who gets the object next.</summary>
    public void OnDespawned()
    {
        (_curTime, _curCurve, _curCurveId) = (0, null, "");
        if (_own is { } own) (enabled, m_curveId, m_curveScale) = own;
    }

    void Awake() => _own = (enabled, m_curveId, m_curveScale);

    void OnDisable()
    {
        _speed?.GiveBack(this);
        _speed = null;
    }

    /// <summary>Looks the curve up in the settings, unless it is the one that is here.</summary>
    void FindCurve(string? id)
    {
        if (_curCurve != null && _curCurveId == id || string.IsNullOrEmpty(id)) return;
        if (UConfig.sharedInstance?.GetValue(id, GlobalDefine.curve01) is not { length: > 0 } found) return;
        if (!ReferenceEquals(found, GlobalDefine.curve01)) (_curCurve, _curCurveId, m_curveId) = (found, id, id);
    }
}
