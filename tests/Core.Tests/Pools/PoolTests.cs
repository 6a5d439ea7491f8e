/*
 * Checks how a SpawnPool hands out, takes back, reserves and removes instances of a template. The
 * constructor makes a pool and a template with a Listener, Spawn sends it through
 * AssetLoader.PoolInstantiate as the game's loader would, and tests give instances back by
 * Despawn. Counts on the pool and on its PrefabPool, together with what Listener wrote down, show
 * the outcome. Dispose destroys the pool object, so that the next test gets a new one under the
 * same name.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Tests.Pools;

public sealed class PoolTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly SpawnPool _pool;
    readonly GameObject _template = new("Acorn");

    public PoolTests()
    {
        // The pools need their common root before one can be asked for by name.
        GameObjectPool.Create();
        _pool = GameObjectPool.GetPool("Tests", false);
        _template.AddComponent<Listener>();
    }

    public void Dispose() => EngineObject.DestroyImmediate(_pool.gameObject);

    [Fact]
    public void Instances_are_used_again()
    {
        Transform first = Spawn(at: new Vector3(1, 2, 3))!;
        Assert.Equal(("Acorn(Clone)1", new Vector3(1, 2, 3), true), (first.name, first.position, first.gameObject.activeSelf));
        _pool.Despawn(first, true, false);
        // Giving back twice must count once: Heard below has a single "despawned".
        _pool.Despawn(first, true, false);
        Assert.Equal((false, 0), (first.gameObject.activeSelf, _pool.Count));
        Transform again = Spawn(at: new Vector3(4, 5, 6))!;
        Assert.Same(first, again);
        Assert.Equal(new Vector3(4, 5, 6), again.position);
        Assert.Equal(["spawned", "despawned", "spawned"], again.GetComponent<Listener>()!.Heard);
        // The first instance is out again, so another spawn has to make a new one.
        Assert.NotSame(first, Spawn());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_instance_has_the_size_of_its_template_whatever_its_last_user_did(bool isPlaced)
    {
        var own = _template.AddComponent<RectTransform>();
        (own.localScale, own.sizeDelta) = (new Vector3(2, 3, 4), new Vector2(50, 60));
        // Without a place the instance is spawned with no pose at all, and the size has to be
        // right in both cases.
        Vector3? place = isPlaced ? Vector3.one : null;
        var instance = (RectTransform)Spawn(at: place)!;
        Assert.Equal((own.localScale, own.sizeDelta), (instance.localScale, instance.sizeDelta));
        (instance.localScale, instance.sizeDelta, instance.anchorMax) = (Vector3.one, Vector2.zero, new Vector2(0.9f, 0.9f));
        _pool.Despawn(instance, true, false);
        Assert.Same(instance, Spawn(at: place));
        // The anchor was changed by the user too, so the whole rectangle has to come from the
        // template, not just the scale.
        Assert.Equal((own.localScale, own.sizeDelta, own.anchorMax), (instance.localScale, instance.sizeDelta, instance.anchorMax));
    }

    /// <summary>What it loads as it appears stands mostly outside of the language's folder.</summary>
    [Fact]
    public void An_instance_looks_for_what_it_needs_in_no_language()
    {
        using var variant = new AssetLoader.VariantGuard("Chinese");
        Transform instance = Spawn()!;
        _pool.Despawn(instance, true, false);
        // The second spawn enables the same instance again, so its Listener has two entries, and
        // neither may show the variant that the guard has set.
        Spawn();
        Assert.Equal(["", ""], instance.GetComponent<Listener>()!.Variants);
    }

    [Fact]
    public void Parts_that_a_user_has_hidden_hear_that_the_instance_goes_back()
    {
        // The part hangs on the template, so each instance gets a copy of it.
        new GameObject("part").AddComponent<SpawnPoolCallback>().transform.SetParent(_template.transform);
        SpawnPoolCallback part = Spawn()!.GetComponentInChildren<SpawnPoolCallback>()!;
        int heard = 0;
        part.OnDespawned_AddListener(_ => heard++);
        // An inactive part must be told as well, or it would carry the state of one user to the
        // next.
        part.gameObject.SetActive(false);
        _pool.Despawn(part.transform.parent, true, false);
        Assert.Equal(1, heard);
    }

    [Fact]
    public void A_pool_is_found_by_the_name_that_it_was_made_with()
    {
        SpawnPool cars = GameObjectPool.GetPool("CarPool", false);
        Assert.Same(cars, GameObjectPool.GetPool("CarPool", false));
        // Dispose looks after _pool alone, so this pool is removed here.
        EngineObject.DestroyImmediate(cars.gameObject);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_instance_that_was_destroyed_does_not_keep_its_template(bool isGivenBack)
    {
        Transform instance = Spawn()!;
        PrefabPool pool = _pool.GetPrefabPoolFromInstance(instance)!;
        // The lock makes the case harder: a destroyed instance must not keep the pool busy through
        // its lock either.
        pool.LockInstance(instance);
        Assert.False(pool.isIdle);
        EngineObject.DestroyImmediate(instance.gameObject);
        // The pool has to cope both with being handed a destroyed instance and with never hearard
        // of it again.
        if (isGivenBack) _pool.Despawn(instance, true, false);
        pool.Sweep(false);
        Assert.Equal((true, 0), (pool.isIdle, _pool.Count));
        // With nothing alive any more, the prefab pool counts as unused and is the one that gets
        // trimmed.
        Assert.Equal(1, _pool.TrimUnusedPools(0));
        Assert.Equal("", pool.prefabName);
    }

    [Fact]
    public void An_instance_that_was_destroyed_is_forgotten_with_its_template()
    {
        EngineObject.DestroyImmediate(Spawn()!.gameObject);
        // The pool still lists the destroyed instance, and clearing must get past it.
        _pool.Clear(true);
        Assert.Equal(0, _pool.Count);
    }

    /// <summary>It used to take back the instance of the round before, for ever.</summary>
    [Fact]
    public void Preloading_makes_as_many_as_wanted()
    {
        // The settings are found by asset name and have to be there before the first spawn makes
        // the prefab pool.
        _pool.AddPrefabPoolSettings("acorn", new PrefabPool.Settings { preloadAmount = 3, waterLevelHigh = 5 });
        PrefabPool pool = _pool.GetPrefabPoolFromInstance(Spawn())!;
        // The three include the one that is out, so two spares were made besides it.
        Assert.Equal(3, pool.totalCount);
        // The instance given to the user must not have heard of any earlier round.
        Assert.Equal(["spawned"], _pool.spawned.First().GetComponent<Listener>()!.Heard);
    }

    [Theory]
    [InlineData(false, new[] { 0, 0, 0, 5 })]
    [InlineData(true, new[] { 0, 0, 0, 4 })]
    public void Spare_instances_go_once_there_are_too_many(bool isLocked, int[] removed)
    {
        // Five spares are more than the high mark of 4, yet the first three sweeps remove nothing
        // because of the delay. The fourth removes all that are not locked: five, or four when one
        // is.
        _pool.AddPrefabPoolSettings("acorn", new PrefabPool.Settings { waterLevelHigh = 4, waterLevelAvg = 2, waterLevelControllingDelaySweepCycles = 2 });
        List<Transform> instances = [];
        for (int i = 0; i < 5; i++) instances.Add(Spawn()!);
        PrefabPool pool = _pool.GetPrefabPoolFromInstance(instances[0])!;
        foreach (Transform instance in instances) _pool.Despawn(instance, true, false);
        if (isLocked) pool.LockInstance(instances[0]);
        _host.Step(2);
        foreach (int expected in removed)
        {
            Assert.Equal(expected, pool.Sweep(false));
            // The clock has to move between sweeps, as the host alone drives the time here.
            _host.Step(0.3);
        }
    }

    [Fact]
    public void Instances_are_set_aside_for_whoever_will_need_them()
    {
        var own = new SubscribeArgs { id = new ID64(5), count = 3 };
        Transform first = Spawn(AssetLoadOption.InstantiatePrefab | AssetLoadOption.SubscribePrefab, new PrefabPoolOpArgs { subscribeArgs = own })!;
        PrefabPool pool = _pool.GetPrefabPoolFromInstance(first)!;
        // Of the three wanted, one is handed out at once and two are set aside.
        Assert.Equal((2, 1, true), (pool.subscriptionCount, _pool.Count, first.gameObject.activeSelf));
        Transform second = Spawn(args: new PrefabPoolOpArgs { subscribeArgs = own })!;
        // The second spawn with the same id takes from its own reserve, 2 - 1 = 1. Three instances
        // exist by then, so a spawn without the id has to make a fourth.
        Assert.Equal(1, pool.subscriptionCount);
        // Nobody else gets the last one.
        Assert.Equal("Acorn(Clone)4", Spawn()!.name);
        Assert.NotEqual("Acorn(Clone)4", second.name);
    }

    [Fact]
    public void A_sweep_leaves_what_is_set_aside()
    {
        Transform[] made = [Spawn()!, Spawn()!];
        PrefabPool pool = _pool.GetPrefabPool("acorn")!;
        foreach (Transform instance in made) _pool.Despawn(instance, true, false);
        SubscribeArgs own = SubscribeArgs.FromSubscribeId(new ID64(5)) with { count = 1 };
        // Without InstantiatePrefab the call hands nothing out and just sets one instance aside.
        Spawn(AssetLoadOption.SubscribePrefab, new PrefabPoolOpArgs { subscribeArgs = own });
        pool.Sweep(true);
        // The sweep removes the other spare, so none is free, but the reserved one stays.
        Assert.Equal((1, 0), (pool.subscriptionCount, pool.freeCount));
        Assert.Same(made[1], Spawn(args: new PrefabPoolOpArgs { subscribeArgs = own }));
    }

    [Fact]
    public void Listeners_hear_of_an_instance_that_goes_out_and_comes_back()
    {
        _template.AddComponent<SpawnPoolCallback>();
        // The first spawn is over before any listener is added, so only the second one is heard.
        Transform instance = Spawn()!;
        var callback = instance.GetComponent<SpawnPoolCallback>()!;
        List<string> heard = [];
        callback.OnSpawned_AddListener(owner => heard.Add("out " + owner!.name));
        callback.OnDespawned_AddListener(_ => throw new InvalidOperationException("on purpose"));
        // Neither a listener that throws nor one that is null may stop the instance from going
        // back.
        callback.OnDespawned_AddListener(null);
        _pool.Despawn(instance, true, false);
        Assert.Same(instance, Spawn());
        Assert.Equal(["out Acorn(Clone)1"], heard);

        callback.RemoveAllListeners();
        Transform? next = null;
        // The listener spawns while the instance is still on its way back and gets that same one.
        // The rest of Despawn must not switch it off again under its new user.
        callback.OnDespawned_AddListener(_ => next = Spawn());
        _pool.Despawn(instance, true, false);
        Assert.Equal((instance, true), (next, instance.gameObject.activeSelf));
    }

    /// <summary>It used to stay out for ever.</summary>
    [Fact]
    public void An_instance_may_go_back_as_soon_as_it_is_out()
    {
        _template.AddComponent<SpawnPoolCallback>();
        Transform instance = Spawn()!;
        instance.GetComponent<SpawnPoolCallback>()!.OnSpawned_AddListener(spawned => _pool.Despawn(spawned!.transform, true, false));
        // The listener was added after the first spawn, so the instance goes back once for the
        // next spawn to set it off.
        _pool.Despawn(instance, true, false);
        // The instance has left again before the spawn is finished, so the caller gets null
        // instead of an object that is no longer its own.
        Assert.Null(Spawn());
        Assert.Equal((0, false), (_pool.Count, instance.gameObject.activeSelf));
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 0)]
    public void An_instance_that_is_destroyed_while_it_is_out_is_reported(bool isDespawned, int reports)
    {
        _template.AddComponent<SpawnableObject>();
        Transform instance = Spawn()!;
        if (isDespawned) _pool.Despawn(instance, true, false);
        int heard = 0;
        void Note(LogFile.EngineLogArgs entry) => heard += entry.message?.Contains("didn't despawn to pool") == true ? 1 : 0;
        LogFile.logHook += Note;
        EngineObject.DestroyImmediate(instance.gameObject);
        // The log hook is static; the local function must come off again, or it would count on
        // through later tests.
        LogFile.logHook -= Note;
        Assert.Equal(reports, heard);
    }

    [Fact]
    public void A_pool_tells_what_it_has_and_for_whom()
    {
        // Scopes are single bits, so that one mask can name several of them.
        const int Scene = 1, Battle = 2;
        Transform first = Spawn(scopes: Scene)!, second = Spawn(scopes: Battle)!;
        List<Transform> spawned = [];
        foreach (Transform instance in _pool) spawned.Add(instance);
        Assert.Equal([first, second], spawned);
        Assert.Equal((_template, true, false), (_pool.GetPrefab(_template), _pool.IsInPool(_template.transform), _pool.IsInPool(first)));
        // Prefab pools are listed by the name of the template, "Acorn", not by the asset name
        // "acorn".
        Assert.Same(_pool.GetPrefabPoolFromInstance(first), _pool.prefabPools["Acorn"]);
        // The argument is the number of a bit, not a mask: bit 1 is the mask 2, Battle. That is
        // why clearing Battle empties this set below.
        Assert.Equal([_template.instanceId], _pool.GetAssetUsageScopeSet(1));
        _pool.ClearWithAssetUsageScopeMask(Battle, false);
        // The template is still used by Scene, so it stays in the pool until that scope is cleared
        // as well.
        Assert.Equal((0, true), (_pool.GetAssetUsageScopeSet(1).Count, _pool.IsInPool(_template)));
        _pool.ClearWithAssetUsageScopeMask(Scene, false);
        Assert.Equal((0, false), (_pool.Count, _pool.IsInPool(_template)));
    }

    [Theory]
    [InlineData(PoolName.Default)]
    [InlineData(PoolName.UI)]
    public void Models_and_windows_go_back_to_their_pool_whoever_has_made_it(PoolName name)
    {
        // A pool left by an earlier user is destroyed first, so that the one tested is made here
        // by name and not by a loader.
        if (GameObjectPool.TryGetPool(name, out SpawnPool? former)) EngineObject.DestroyImmediate(former.gameObject);
        SpawnPool pool = GameObjectPool.GetPool(name);
        HandleRef<AssetObject> record = AssetObject.New(_template, "acorn", typeof(GameObject), AssetLoadFlag.None);
        Transform instance = AssetLoader.PoolInstantiate("acorn", record, pool, AssetLoadOption.InstantiatePrefab, 1, null, "")!;
        (Action<Transform> release, Action trim) = name == PoolName.UI
            ? (UILoader.Release, UILoader.TrimUnusedPrefabPools) : ((Action<Transform>)PrefabLoader.Release, (Action)PrefabLoader.TrimUnusedPrefabPools);
        release(instance);
        Assert.Equal((0, false), (pool.Count, instance.gameObject.activeSelf));
        trim();
        // After the release no instance is in use, so trimming has to remove the spare one too.
        Assert.Equal(0, pool.TotalInstanceCount);
    }

    /// <summary>
    /// Spawns the template under the name "acorn", or gives null if the instance has gone back by
    /// the end of the spawn. A place replaces the given args, so the two cannot be combined.
    /// </summary>
    Transform? Spawn(AssetLoadOption options = AssetLoadOption.InstantiatePrefab, PrefabPoolOpArgs? args = null, Vector3? at = null, int scopes = 1)
    {
        if (at is { } place) args = new PrefabPoolOpArgs { pose = new TransformWorldPose(place, Quaternion.identity) };
        // A known asset must keep the record that the pool already holds; a new one is made for
        // the first spawn alone.
        HandleRef<AssetObject> record = _pool.prefabs.TryGetValue("acorn", out PrefabsDictValue known)
            ? known.asset
            : AssetObject.New(_template, "acorn", typeof(GameObject), AssetLoadFlag.None);
        return AssetLoader.PoolInstantiate("acorn", record, _pool, options, scopes, args, "");
    }

    /// <summary>
    /// Writes down what an instance goes through, in order. The lists live as long as the instance,
    /// so one that is used again shows all its rounds.
    /// </summary>
    sealed class Listener : Behaviour
    {
        [NotStored] public readonly List<string> Heard = [], Variants = [];

        void OnEnable() => Variants.Add(AssetLoader.currentVariant!);
        void OnSpawned() => Heard.Add("spawned");
        void OnDespawned() => Heard.Add("despawned");
    }
}
