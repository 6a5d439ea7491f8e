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
    /// <summary>Lanterns in one place. The server knows each by a number that counts through all places.</summary>
    const int MostLanterns = 16;

    static GameStateId s_last;

    [NotStored] Hero _hero = null!;
    [NotStored] Follower _follower = null!;
    [NotStored] Acorns _acorns = null!;
    [NotStored] Lantern _lantern = null!;
    [NotStored] TreeLanterns? _trees;
    [NotStored] WishLanterns? _wishes;
    [NotStored] AcornCounter _counter = null!;
    [NotStored] Campfire? _fire;
    [NotStored] Mirror? _mirror;
    [NotStored] Snail? _snail;
    Vector3 _way;
    GameStateId _next;
    bool _isLeaving;

    internal Vector3 HeroPlace => _hero.transform.position;
    internal Vector3 WayPlace => _way;
    internal Acorns Acorns => _acorns;
    internal IEnumerable<Transform> Lanterns => _trees?.Lanterns ?? [];

    /// <param name="here">The state that plays in this place.</param>
    /// <param name="next">The state of the place to which the way out leads.</param>
    internal void Begin(GameStateId here, GameStateId next)
    {
        // Where a table or a template is at fault, that is told once, and not in every frame what it leads to.
        enabled = false;
        Transform place = SceneLoader.GetSceneRoot(SceneManager.GetActiveScene().name)!.transform;
        (_next, _way) = (next, place.Find("Way")!.position);
        _hero = Hero.Appear(place.Find(s_last == next ? "Arrival" : "Start")!, Heroes.Get(HeroKind));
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
        if (here == GameStateId.Lobby)
        {
            for (int i = 0; i < Global.GetIntValue("Butterflies"); i++) Templates.Place("Meadow/Butterfly.prefab", transform);
        }
        Titles.Build(transform);
        enabled = true;
    }

    void BeginLanternNight(GameStateId here, Transform place, int lanterns)
    {
        if (lanterns == 0) return;
        Evening.Fall(gameObject, Dusk.BlueHour);
        _trees = gameObject.AddComponent<TreeLanterns>();
        _trees.Begin(_hero, place, lanterns);
        _wishes = gameObject.AddComponent<WishLanterns>();
        _wishes.Begin(_hero, [.. _trees.Lanterns], (int)here * MostLanterns);
    }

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
        LevelLoadingState.Go(_next);
    }
}
