using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using Engine;

namespace GOActions;

/// <summary>The speed that a clock has of its own, kept while others change it. The last of them gives it back.</summary>
sealed class ClockSpeed
{
    static readonly ConditionalWeakTable<GlobalClock, ClockSpeed> s_all = [];

    readonly GlobalClock _clock;
    readonly HashSet<object> _changers = [];
    float _own, _given;

    ClockSpeed(GlobalClock clock) => _clock = clock;

    internal static ClockSpeed Of(GlobalClock clock) => s_all.GetValue(clock, static clock => new ClockSpeed(clock));

    /// <summary>Somebody else has set the clock since the last change, or nobody changes it.</summary>
    bool IsOthers => _changers.Count == 0 || BitConverter.SingleToInt32Bits(_clock.localTimeScale) != BitConverter.SingleToInt32Bits(_given);

    /// <summary>False while the game has stopped the clock: that is a pause, which holds.</summary>
    internal bool Change(object changer, float speed)
    {
        if (IsOthers)
        {
            if (_clock.localTimeScale == 0) return false;
            _own = _clock.localTimeScale;
        }
        _changers.Add(changer);
        // A stop of ours is a negative zero, which no game sets.
        _clock.localTimeScale = _given = speed == 0 ? -0f : speed;
        return true;
    }

    /// <summary>What the game has set meanwhile stays.</summary>
    internal void GiveBack(object changer)
    {
        bool isOthers = _clock == null || IsOthers;
        if (_changers.Remove(changer) && _changers.Count == 0 && !isOthers) _clock!.localTimeScale = _own;
    }
}
