using System;
using System.Collections.Generic;
using DBConfig;
using Engine;

namespace PlumeGame;

/// <summary>What lives in a place while the hero is there: the hero itself, acorns, butterflies, and the way out.</summary>
sealed class World : Behaviour
{
    /// <summary>A name in the table of heroes.</summary>
    const string HeroKind = "sprout";
    const float AtTheWay = 1.6f;
    /// <summary>Whatever the table says: each is an object with a script of its own.</summary>
    const int MostButterflies = 100;
    /// <summary>
    /// The server knows each lantern by a number that counts through all places, and these are the first of each. They stay, or wishes would move; a place
    /// that is missing here has lanterns without wishes.
    /// </summary>
    static readonly Dictionary<string, int> s_firstLanterns = new() { [SampleRules.Clearing] = 64, [SampleRules.Pond] = 96 };

    /// <summary>From where the hero comes; empty after a login.</summary>
    static string s_last = "";

    Hero _hero = null!;
    Follower _follower = null!;
    Acorns _acorns = null!;
    Lantern _lantern = null!;
    TreeLanterns? _trees;
    WishLanterns? _wishes;
    AcornCounter _counter = null!;
    Campfire? _fire;
    Mirror? _mirror;
    Snail? _snail;
    Vector3 _way;
    string _next = "";
    bool _isLeaving;

    internal Vector3 HeroPlace => _hero.transform.position;
    internal Vector3 WayPlace => _way;
    internal Acorns Acorns => _acorns;
    internal IEnumerable<Transform> Lanterns => _trees?.Lanterns ?? [];

    /// <summary>Whoever signs in begins at the start, wherever the last player was.</summary>
    internal static void ForgetWay() => s_last = "";

    /// <param name="here">The name of the place.</param>
    /// <param name="next">That of the place to which the way out leads.</param>
    internal void Begin(string here, string next)
    {
        // Where a table or a template is at fault, that is told once, and not in every frame what it leads to.
        enabled = false;
        Transform place = SceneLoader.GetSceneRoot(here)!.transform;
        (_next, _way) = (next, Find(place, "Way").position);
        _hero = Hero.Appear(Find(place, s_last == next ? "Arrival" : "Start"), Heroes.Get(HeroKind));
        s_last = here;
        _follower = Follower.Watch(_hero.transform);
        _acorns = gameObject.AddComponent<Acorns>();
        _acorns.Begin(_hero, place);
        _lantern = gameObject.AddComponent<Lantern>();
        _lantern.Begin(_hero);
        BeginLanternNight(here, place, Global.GetIntValue("Lanterns"));
        _counter = AcornCounter.Show(transform);
        _fire = Campfire.Find(place);
        Humming.Begin(_hero, place);
        Shadows.Begin();
        _mirror = Mirror.Find(place);
        _snail = Snail.Begin(place);
        gameObject.AddComponent<ClearView>().Begin(_hero);
        if (here == SampleRules.Clearing)
        {
            for (int i = Math.Min(Global.GetIntValue("Butterflies"), MostButterflies); i > 0; i--) Templates.Place("Meadow/Butterfly.prefab", transform);
        }
        Titles.Build(transform);
        enabled = true;
    }

    void BeginLanternNight(string here, Transform place, int lanterns)
    {
        if (lanterns == 0) return;
        Evening.Fall(gameObject, Dusk.BlueHour);
        _trees = gameObject.AddComponent<TreeLanterns>();
        _trees.Begin(_hero, place, lanterns);
        if (!s_firstLanterns.TryGetValue(here, out int first)) return;
        _wishes = gameObject.AddComponent<WishLanterns>();
        _wishes.Begin(_hero, [.. _trees.Lanterns], first);
    }

    static Transform Find(Transform place, string name) =>
        place.Find(name) ?? throw new KeyNotFoundException($"The scene '{SceneManager.GetActiveScene().name}' has no object '{name}'.");

    /// <summary>Gives everything back before the place closes.</summary>
    internal void End()
    {
        if (_fire != null) _fire.End();
        _counter.End();
        _lantern.End();
        _wishes?.End();
        _trees?.End();
        _acorns.End();
        Models.GiveBack(_snail);
        if (_mirror != null) Destroy(_mirror.gameObject);
        Destroy(_follower);
        Destroy(_hero);
        Models.GiveBack(_hero);
        Destroy(gameObject);
    }

    void Update()
    {
        if (_isLeaving || (_hero.transform.position - _way).magnitude > AtTheWay) return;
        _isLeaving = true;
        LevelLoadingState.GoTo(_next);
    }
}
