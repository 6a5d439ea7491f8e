namespace Engine;

public enum TimelineMode { Local = 0, Global = 1 }

/// <summary>The time of one object: its own clock's, or that of a clock with a key.</summary>
public sealed class Timeline : Behaviour
{
    // Floats would round each frame of a long game, and the clock would go wrong.
    double _time, _unscaledTime;

    public TimelineMode mode = TimelineMode.Global;
    public string globalClockKey = "Scene";

    /// <summary>Null follows the game's clock.</summary>
    public Clock? clock => mode == TimelineMode.Local ? GetComponent<LocalClock>() : Timekeeper.instance.Clock(globalClockKey);

    public float timeScale => clock is { } own && own ? own.timeScale : Time.timeScale;
    public float deltaTime => clock is { } own && own ? own.deltaTime : Time.deltaTime;
    public float fixedDeltaTime => clock is { } own && own ? own.fixedDeltaTime : Time.fixedDeltaTime;

    /// <summary>Seconds since the start, or since the last reset.</summary>
    public float time => (float)_time;
    /// <summary>Seconds since the start, whatever the clocks say.</summary>
    public float unscaledTime => (float)_unscaledTime;

    public void Reset() => _time = 0;

    /// <summary>Nothing is recorded here: time only runs forwards.</summary>
    public void ResetRecording() { }

    void Update()
    {
        _time += deltaTime;
        _unscaledTime += Time.unscaledDeltaTime;
    }
}

/// <summary>Takes its time from the timeline above it.</summary>
public sealed class TimelineChild : Behaviour
{
    public Timeline? parent => GetComponentInParent<Timeline>();

    public float deltaTime => parent is { } above && above ? above.deltaTime : Time.deltaTime;
}
