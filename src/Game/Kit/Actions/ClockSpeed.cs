using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using Engine;
using Morvek.Base;

namespace GOActions;

/// <summary>The speed that a clock has of its own, kept while others change it. The last of them gives it back.</summary>
sealed class ClockSpeed
{
    static readonly ConditionalWeakTable<GlobalClock, ClockSpeed> s_all = [];

    readonly GlobalClock _clock;
    readonly HashSet<object> _changers = [];
    readonly Action _awaitEndOfPause;
    float _own, _given;
    /// <summary>Whether the clock has the speed that it was given, or gets it back after a pause.</summary>
    bool _isGiven;

    ClockSpeed(GlobalClock clock) => (_clock, _awaitEndOfPause) = (clock, AwaitEndOfPause);

    internal static ClockSpeed Of(GlobalClock clock) => s_all.GetValue(clock, static clock => new ClockSpeed(clock));

    /// <summary>Somebody else has set the clock since the last change, or nobody changes it.</summary>
    bool IsOthers => !_isGiven || BitConverter.SingleToInt32Bits(_clock.localTimeScale) != BitConverter.SingleToInt32Bits(_given);

    /// <summary>False while the game has stopped the clock: that is a pause, which holds.</summary>
    internal bool Change(object changer, float speed)
    {
        if (IsOthers)
        {
            if (_clock.localTimeScale == 0) return false;
            _own = _clock.localTimeScale;
        }
        _changers.Add(changer);
        _isGiven = true;
        // A stop of ours is a negative zero, which no game sets.
        _clock.localTimeScale = _given = speed == 0 ? -0f : speed;
        return true;
    }

    /// <summary>What the game has set meanwhile stays.</summary>
    internal void GiveBack(object changer)
    {
        if (!_changers.Remove(changer) || _changers.Count > 0) return;
        if (IsPaused) EngineUtils.RegisterGlobalLateUpdate(_awaitEndOfPause, 0);
        else TakeBack();
    }

    bool IsPaused => _clock != null && _clock.localTimeScale == 0 && IsOthers;

    /// <summary>Who ends the pause sets the speed that he found: ours, which nobody wants any more.</summary>
    void AwaitEndOfPause()
    {
        if (_changers.Count == 0 && IsPaused) return;
        EngineUtils.UnregisterGlobalLateUpdate(_awaitEndOfPause, 0);
        if (_changers.Count == 0) TakeBack();
    }

    void TakeBack()
    {
        if (_clock != null && !IsOthers) _clock.localTimeScale = _own;
        _isGiven = false;
    }
}
