namespace Engine;

/// <summary>A clock that can run faster or slower than the game's, and with it all that follow it.</summary>
[ExecutionOrder(-1500000)]
public abstract class Clock : Behaviour
{
    /// <summary>Far more than any game needs. A scene can hold clocks that follow each other in a circle.</summary>
    const int LongestChain = 100;

    // Floats would round each frame of a long game, and the clock would go wrong.
    double _time, _unscaledTime;

    /// <summary>Relative to the parent, or to the game's clock without one.</summary>
    public float localTimeScale { get; set => field = value.Or(field); } = 1;

    /// <summary>Null follows the game's clock.</summary>
    public Clock? parent
    {
        get;
        set
        {
            int length = 0;
            for (Clock? above = value; above is not null; above = above.parent)
            {
                if (!ReferenceEquals(above, this) && ++length < LongestChain) continue;
                Debug.LogError($"The clock of {gameObject.Path} cannot follow that of {value!.gameObject.Path}: they would follow each other in a circle");
                return;
            }
            field = value;
        }
    }

    /// <summary>The product of this scale, those of all clocks above, and the game's.</summary>
    public float timeScale => ScaleInGame * Time.timeScale;

    public float deltaTime => Time.deltaTime * ScaleInGame;
    public float fixedDeltaTime => Time.fixedDeltaTime * ScaleInGame;
    public float time => (float)_time;
    public float unscaledTime => (float)_unscaledTime;

    /// <summary>What the game's own clock counts is scaled already.</summary>
    float ScaleInGame => parent != null ? localTimeScale * parent.ScaleInGame : localTimeScale;

    /// <summary>The scene's own value has not been checked yet.</summary>
    internal override void EngineLoaded()
    {
        Clock? stored = parent;
        parent = null;
        parent = stored;
    }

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
