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
    float _own;

    ClockSpeed(GlobalClock clock) => _clock = clock;

    internal static ClockSpeed Of(GlobalClock clock) => s_all.GetValue(clock, static clock => new ClockSpeed(clock));

    internal void Change(object changer, float speed)
    {
        if (_changers.Count == 0) _own = _clock.localTimeScale;
        _changers.Add(changer);
        _clock.localTimeScale = speed;
    }

    internal void GiveBack(object changer)
    {
        if (_changers.Remove(changer) && _changers.Count == 0 && _clock != null) _clock.localTimeScale = _own;
    }
}
