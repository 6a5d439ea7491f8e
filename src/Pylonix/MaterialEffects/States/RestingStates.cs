using Engine;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>The resting state. Without an effect, the model has its shared materials.</summary>
public sealed class MFX_Simple() : MaterialState(StateId.None)
{
    /// <summary>Updates between two looks whether the colour modifiers have ended.</summary>
    const int CheckInterval = 30;

    int _checkFrame;
    bool _simple;

    public override void Commit()
    {
        (_simple, _checkFrame) = (false, 0);
        OnRefresh();
    }

    public override void OnRefresh()
    {
        if (_simple || m_fsm == null || m_fsm.addonsCount > 0) return;
        _simple = true;
        m_fsm.ChangeShaderState(StateId.None, -1);
        // A colour that has ended, or a fade that was broken off, must not stay with an effect that lasts.
        if (m_fsm.HasEffect) m_fsm.CommitLasting();
        else m_fsm.Revert(~m_fsm.GetActivedAddonFXMask());
    }

    protected override bool OnEnable()
    {
        Commit();
        return true;
    }

    protected override bool OnUpdate(float _dt)
    {
        if (_simple || --_checkFrame >= 1) return true;
        _checkFrame = CheckInterval;
        OnRefresh();
        return true;
    }
}

/// <summary>
/// The normal look with copies of the materials, which colour modifiers and tints can change. Changes to the resting state when none is left.
/// </summary>
public sealed class MFX_Normal() : MaterialState(StateId.Normal)
{
    const float CheckInterval = 5;

    /// <summary>Seconds since the last look.</summary>
    float _checkTime;

    public override void Commit()
    {
        m_fsm!.ChangeShaderState(StateId.None, -1);
        OnRefresh();
    }

    public override void OnRefresh()
    {
        m_fsm!.CommitStateColor(Color.white);
        if (m_fsm.GetTintColor() != null) _checkTime = 0;
    }

    protected override bool OnEnable()
    {
        _checkTime = 0;
        Commit();
        return true;
    }

    protected override StateId OnCheckTransition(float dt)
    {
        if (_checkTime < CheckInterval)
        {
            _checkTime += dt;
            return StateId.Normal;
        }
        _checkTime = 0;
        return m_fsm!.addonsCount == 0 ? StateId.None : StateId.Normal;
    }
}
