namespace Engine;

/// <summary>A clock that can run faster or slower than the game's, and with it all that follow it.</summary>
[ExecutionOrder(-1500000)]
public abstract class Clock : Behaviour
{
    // Floats would round each frame of a long game, and the clock would go wrong.
    double _time, _unscaledTime;

    /// <summary>Relative to the parent, or to the game's clock without one.</summary>
    public float localTimeScale { get; set; } = 1;
    /// <summary>Null follows the game's clock.</summary>
    public Clock? parent
    {
        get;
        set
        {
            for (Clock? above = value; above is not null; above = above.parent)
            {
                if (!ReferenceEquals(above, this)) continue;
                Debug.LogError($"The clock of {gameObject.Path} cannot follow {value!.gameObject.Path}, which follows it");
                return;
            }
            field = value;
        }
    }

    /// <summary>The product of this scale and those of all clocks above.</summary>
    public float timeScale => localTimeScale * (parent != null ? parent.timeScale : Time.timeScale);

    public float deltaTime => Time.unscaledDeltaTime * timeScale;
    public float fixedDeltaTime => Time.fixedDeltaTime * (parent != null ? localTimeScale * parent.timeScale : localTimeScale);
    public float time => (float)_time;
    public float unscaledTime => (float)_unscaledTime;

    void Update()
    {
        _time += deltaTime;
        _unscaledTime += Time.unscaledDeltaTime;
    }
}

/// <summary>The clock of one object.</summary>
public sealed class LocalClock : Clock;

/// <summary>A clock that others find by its key.</summary>
public sealed class GlobalClock : Clock
{
    public string key = "";
}
