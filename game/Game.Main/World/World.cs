/*
 * Sets up the playable place when it awakes: sky, clearing, hero, camera, butterflies and titles.
 * The hero gets its kind before the follower gets it as target.
 */
using DBConfig;
using Engine;
using Scenery;

namespace PlumeGame;

/// <summary>A clearing in the wood, and a hero who explores it.</summary>
sealed class World : Behaviour
{
    Follower? _follower;

    void Awake()
    {
        Sky.Raise(transform);
        Clearing.Build(transform);
        Hero hero = new GameObject("Hero").AddComponent<Hero>();
        hero.transform.position = new Vector3(0.6f, 0, -2.6f);
        hero.Become((Heroes)DBCacheAPI.Get(nameof(Heroes))!.TryGet("sprout")!);
        Camera camera = Camera.main!;
        camera.fieldOfView = 42;
        _follower = camera.gameObject.AddComponent<Follower>();
        _follower.Target = hero.transform;
        for (int i = 0; i < GameValues.GetIntValue("Butterflies"); i++) Templates.Place("Meadow/Butterfly.prefab", transform);
        Titles.Build(transform);
    }

    void OnDestroy()
    {
        // The follower sits on the camera's object, not on this one, so it has to be removed
        // separately.
        if (_follower != null) Destroy(_follower);
    }
}
