/*
 * Builds the playable clearing in one go when the component awakes: sky and scenery, then the
 * hero, the camera that follows it, the butterflies and the line of text. The hero comes before
 * the camera because Follower needs its transform as target.
 */
using DBConfig;
using Engine;
using Scenery;

namespace PlumeGame;

/// <summary>A clearing in the wood, and a hero who explores it.</summary>
sealed class World : Behaviour
{
    const int Butterflies = 3;

    void Awake()
    {
        Sky.Raise();
        Clearing.Build(transform);
        Hero hero = new GameObject("Hero").AddComponent<Hero>();
        hero.transform.position = new Vector3(0.6f, 0, -2.6f);
        hero.Become((Heroes)DBCacheAPI.Get(nameof(Heroes))!.TryGet("sprout")!);
        // The tag is what lets Camera.main find this camera.
        var camera = new GameObject("Camera") { tag = "MainCamera" }.AddComponent<Camera>();
        camera.fieldOfView = 42;
        camera.gameObject.AddComponent<AudioListener>();
        camera.gameObject.AddComponent<Follower>().Target = hero.transform;
        for (int i = 0; i < Butterflies; i++) Templates.Place("Meadow/Butterfly.prefab", transform);
        Titles.Build(transform);
    }
}
