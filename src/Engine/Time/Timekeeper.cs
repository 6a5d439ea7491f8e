using System.Collections.Generic;

namespace Engine;

/// <summary>Holds the clocks with a key. The clock "Scene" is always there.</summary>
public sealed class Timekeeper : Behaviour
{
    const string SceneKey = "Scene";

    static Timekeeper? s_instance;

    readonly Dictionary<string, GlobalClock> _clocks = [];

    public static bool exists => s_instance != null;

    /// <summary>Made when first asked for.</summary>
    public static Timekeeper instance
    {
        get
        {
            if (s_instance == null) DontDestroyOnLoad(new GameObject(nameof(Timekeeper)).AddComponent<Timekeeper>().gameObject);
            return s_instance!;
        }
    }

    public bool HasClock(string key) => _clocks.TryGetValue(key, out GlobalClock? clock) && clock;

    /// <summary>Null when there is none of the key.</summary>
    public GlobalClock? Clock(string key) => HasClock(key) ? _clocks[key] : null;

    public GlobalClock AddClock(string key)
    {
        if (Clock(key) is { } known) return known;
        GlobalClock clock = gameObject.AddComponent<GlobalClock>();
        clock.key = key;
        return _clocks[key] = clock;
    }

    void Awake()
    {
        s_instance = this;
        foreach (GlobalClock clock in GetComponents<GlobalClock>()) _clocks[clock.key] = clock;
        AddClock(SceneKey);
    }
}
