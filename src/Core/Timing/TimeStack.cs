using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

public struct TimeData
{
    public double ElapsedTime;
    public float DeltaTime;
}

/// <summary>The time that a simulation step sees: the base time, or what was pushed over it.</summary>
public sealed class TimeStack
{
    TimeData _current;
    readonly Stack<TimeData> _stack = new();

    public TimeData current => _current;

    public float maximumDeltaTime
    {
        get => Time.maximumDeltaTime;
        set => Time.maximumDeltaTime = value;
    }

    public void SetTime(ref TimeData data) => _current = data;

    public void PushTime(ref TimeData data)
    {
        _stack.Push(_current);
        _current = data;
    }

    public void PopTime() => _current = _stack.Pop();
}
