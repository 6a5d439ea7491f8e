using System;
using Engine;

namespace Morvek.Base;

public static class TimerExtensions
{
    /// <summary>A timer that ends with the component, on the game's own clock.</summary>
    public static Timer? AttachTimer(
        this Behaviour behaviour, float duration, Action<Timer>? onComplete, Action<Timer, float>? onUpdate = null, bool isLooped = false,
        bool useRealTime = false, ITime? timeAPI = null)
    {
        Timer timer = Timer.Register(duration, onComplete, onUpdate, isLooped, useRealTime, behaviour, timeAPI).refvalue!;
        timer.IsKept = true;
        return timer;
    }
}
