/*
 * Checks how AssetLoader brings templates into spawn pools and hands out instances: the order of
 * waiting requests, cancelling, hooks, fallbacks and the references that remain. Ask sends a
 * request and returns its id, and Until runs frames and ticks the loader, without which no request
 * gets on. Two pools over one stage show what is kept for each pool by itself. Several tests set
 * static hooks and take them back in a finally block, since they would otherwise reach into later
 * tests.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Pylonix;
using static Morvek.Tests.BundleStage;

namespace Morvek.Tests.Loading;

public sealed class TemplateLoadingTests : IDisposable
{
    const string Template = "Assets/10.prefab";

    readonly BundleStage _stage = new BundleStage().Add("10").Add("11").Open();
    readonly SpawnPool _pool, _other;

    public TemplateLoadingTests()
    {
        GameObjectPool.Create();
        (_pool, _other) = (GameObjectPool.GetPool("First", false), GameObjectPool.GetPool("Second", false));
    }

    /// <summary>
    /// The pools hold instances and templates out of the bundles, so they go before the stage is
    /// closed.
    /// </summary>
    public void Dispose()
    {
        EngineObject.DestroyImmediate(_pool.gameObject);
        EngineObject.DestroyImmediate(_other.gameObject);
        _stage.Dispose();
    }

    [Fact]
    public void Who_waits_for_a_template_is_served_in_turn_until_somebody_stops_all()
    {
        List<int> heard = [];
        ID64 cancelled = Ask(_pool, _ => heard.Add(1));
        Ask(_pool, _ => heard.Add(2));
        Ask(_pool, _ =>
        {
            heard.Add(3);
            AssetLoader.StopAllLoading();
        });
        Ask(_pool, _ => heard.Add(4));
        Assert.True(AssetLoader.CancelAsyncLoading(ref cancelled));
        Until(() => heard.Count == 2);
        // Waiting until nothing is loading gives the fourth request its chance to be heard
        // wrongly. The first was cancelled and the third stopped the rest, so 2 and 3 remain, with
        // one instance each.
        Until(static () => !AssetLoader.IsLoading());
        Assert.Equal([2, 3], heard);
        Assert.Equal(2, _pool.Count);
    }

    /// <summary>A busy frame has no time for anybody, but who is in a hurry waits less long for it.</summary>
    [Theory]
    [InlineData(Template)]
    [InlineData("Assets/11.prefab")]
    public void An_urgent_instance_does_not_wait_for_idle_ones(string path)
    {
        List<string> made = [];
        // The template of the idle request is in the pool beforehand. The two rows thus cover an
        // urgent request for the same template and one for a template that has yet to be loaded.
        AssetLoader.PreloadPrefab(Template, _pool, async: false, AssetLoadFlag.StrongReferences, 0);
        // Only high priority gets time, so the idle request cannot be served before the hook is
        // taken away.
        BaseLoadReq._ItsTimeToAsyncLoadHook = static (priority, _, _, _, _) => priority == ThreadPriority.High;
        try
        {
            Ask(_pool, _ => made.Add("idle"), priority: ThreadPriority.Low);
            Ask(_pool, _ => made.Add("urgent"), path, ThreadPriority.High);
            Until(() => made.Count > 0);
            Assert.Equal(["urgent"], made);
        }
        finally
        {
            BaseLoadReq._ItsTimeToAsyncLoadHook = null;
        }
        Until(() => made.Count == 2);
    }

    [Fact]
    public void An_asset_that_is_no_template_gives_no_instance()
    {
        // Starts with a transform that exists, so that null can only come from the callback.
        Transform? answer = _pool.transform;
        Ask(_pool, instance => answer = instance, "Assets/10.txt");
        Until(() => answer == null);
        Assert.Equal((false, null), AssetLoader.LoadPrefabFromPool("Assets/10.txt", _pool, AssetLoadOption.InstantiatePrefab, AssetLoadFlag.None, 0));
    }

    [Fact]
    public void A_game_may_load_every_asset_in_its_own_way()
    {
        AssetLoader.LoadHookFunc = static (path, type, flags) => ABMApi.Load("Assets/" + path, type, flags);
        AssetLoader.LoadAsyncHookFunc = static (path, done, context, type, flags, _) => ABMApi.LoadAsync("Assets/" + path, done, context, type, flags);
        try
        {
            Transform? late = null;
            Ask(_pool, instance => late = instance, "10.prefab");
            Until(() => late != null);
            // The other pool does not have the template yet, so this call has to go through
            // LoadHookFunc instead of finding what the request above has loaded.
            Assert.NotNull(AssetLoader.LoadPrefabFromPool("10.prefab", _other, AssetLoadOption.InstantiatePrefab, AssetLoadFlag.None, 0).Item2);
            Assert.Equal("text of 10", AssetLoader.Load<TextAsset>("10.txt")?.text);
        }
        finally
        {
            (AssetLoader.LoadHookFunc, AssetLoader.LoadAsyncHookFunc) = (null, null);
        }
        // The same short path finds nothing without the hooks, which proves that they made the
        // loads above work.
        Assert.True(AssetLoader.Load("10.txt", null, AssetLoadFlag.None).IsNull());
    }

    [Fact]
    public void A_misspelt_template_is_told_once()
    {
        using var log = new LogNotes();
        int answers = 0;
        // Two direct loads and two requests fail, four in all, yet the log may have one line. Each
        // request must be answered all the same.
        for (int i = 0; i < 2; i++)
        {
            Assert.False(AssetLoader.LoadPrefabFromPool("Models/Firfly.prefab", _pool, AssetLoadOption.InstantiatePrefab, AssetLoadFlag.None, 0).Item1);
            Ask(_pool, _ => answers++, "Models/Firfly.prefab");
        }
        Until(() => answers == 2);
        Assert.Equal(1, log.Count("Load prefab Models/Firfly.prefab failed!"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_missing_model_has_its_stand_in(bool isLoadedLater)
    {
        AssetLoader.GetFallbackResourcePathHookFunc = static _ => Template;
        try
        {
            ResHolder? got = null;
            if (isLoadedLater) PrefabLoader.LoadModelFromFileAsync("Models/Missing", (holder, _) => got = holder, null);
            else got = PrefabLoader.LoadModelFromFile("Models/Missing");
            // Ends at once for the direct load, which has its result already.
            Until(() => got != null);
            Assert.Equal((Template, false), (got!.Value.prefabPath, got.Value.IsNull()));
        }
        finally
        {
            AssetLoader.GetFallbackResourcePathHookFunc = null;
            EngineObject.DestroyImmediate(PrefabLoader.pool!.gameObject);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Two_pools_can_have_the_same_template(bool isFirstGoneAtOnce)
    {
        using var log = new LogNotes();
        List<Transform?> made = [];
        Ask(_pool, instance =>
        {
            made.Add(instance);
            // The first pool goes either in the middle of its own answer, while the other request
            // is still waiting, or only after both are served. The other pool must keep its
            // template in both cases.
            if (isFirstGoneAtOnce) EngineObject.DestroyImmediate(_pool.gameObject);
        });
        Ask(_other, made.Add);
        Until(() => made.Count == 2);
        Assert.NotNull(made[1]);
        EngineObject.DestroyImmediate(_pool.gameObject);
        Assert.True(AssetLoader.TryGetPrefab(Template, _other, out _));
        Assert.Equal(0, log.Count("Invalid prefab pool found"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_new_instance_may_end_the_request_that_it_is_made_for(bool endsAll)
    {
        using var log = new LogNotes();
        List<Transform?> heard = [];
        ID64 first = Ask(_pool, heard.Add);
        Ask(_pool, heard.Add);
        PrefabPool.onSpawnInstance = (_, _, isSpawned) =>
        {
            // Acts on the first spawn only. The id is cleared before the request is ended, so that
            // a spawn set off by that would return here at once.
            if (!isSpawned || first == ID64.Zero) return;
            ID64 own = first;
            first = default;
            if (endsAll) AssetLoader.StopAllLoading();
            else AssetLoader.CancelAsyncLoading(ref own);
        };
        try
        {
            Until(static () => !AssetLoader.IsLoading());
        }
        finally
        {
            PrefabPool.onSpawnInstance = null;
        }
        Assert.Equal(endsAll ? 0 : 1, heard.Count);
        // An instance whose request was ended has nobody to own it and must not stay spawned: 0 if
        // all were stopped, 1 if the second request was still served.
        Assert.Equal(heard.Count, _pool.Count);
    }

    /// <summary>Else the frames in which it is used would get longer than they should.</summary>
    [Fact]
    public void What_an_instance_costs_includes_what_its_owner_does_with_it()
    {
        List<string> order = [];
        (BaseLoadReq._ItsTimeToAsyncLoadHook, BaseLoadReq._OnLoadRequestFinished) = (static (_, _, _, _, _) => true, _ => order.Add("measured"));
        try
        {
            Ask(_pool, _ => order.Add("used"));
            // The condition is looked at after a whole tick, so the measurement has to follow the
            // use within the same tick.
            Until(() => order.Contains("used"));
        }
        finally
        {
            (BaseLoadReq._ItsTimeToAsyncLoadHook, BaseLoadReq._OnLoadRequestFinished) = (null, null);
        }
        // Only the last two entries count, because requests that finished earlier may have been
        // measured too.
        Assert.Equal(["used", "measured"], order.TakeLast(2));
    }

    /// <summary>One is made at a time, until the pool refuses more.</summary>
    [Theory]
    [InlineData(2, 2)]
    [InlineData(12, 4)]
    public void Instances_that_are_ordered_ahead_wait_in_the_pool(int wanted, int ready)
    {
        bool isAnswered = false;
        ID64 request = default;
        var args = new PrefabPoolOpArgs { subscribeArgs = new SubscribeArgs { id = new ID64(5), count = wanted } };
        // A subscription is answered without an instance, so null is the right answer here. The
        // instances wait in the prefab pool and none counts as spawned: 2 wanted give 2, while 12
        // wanted end at 4. The reference asked for by AddPrefabPoolRef makes the strong count 1.
        AssetLoader.LoadPrefabFromPoolAsync(Template, (instance, _) => isAnswered = instance == null, null, _pool, ref request,
            AssetLoadOption.InstantiatePrefab | AssetLoadOption.SubscribePrefab | AssetLoadOption.AddPrefabPoolRef, AssetLoadFlag.StrongReferences, 0, args);
        Until(() => isAnswered);
        Assert.True(AssetLoader.TryGetPrefab(Template, _pool, out PrefabsDictValue known));
        Assert.Equal((0, ready, 1), (_pool.Count, known.prefabPool!.subscriptionCount, known.prefabPool.strongRefCount));
    }

    /// <summary>Each load out of the bundle would leave a record, and with it a reference that keeps the bundle open.</summary>
    [Fact]
    public void Every_path_to_a_template_leads_to_the_one_in_the_pool()
    {
        for (int i = 0; i < 3; i++)
        {
            // The path with its ending and the one without must lead to the same entry. Each
            // instance goes back before the next is made, so one instance serves all six spawns
            // and the bundle keeps one reference.
            foreach (string path in (string[])[Template, "Assets/10"])
            {
                (bool isThere, Transform? made) =
                    AssetLoader.LoadPrefabFromPool(path, _pool, AssetLoadOption.InstantiatePrefab, AssetLoadFlag.StrongReferences, 0);
                Assert.True(isThere && made != null);
                _pool.Despawn(made, true, false);
                Assert.True(AssetLoader.PreloadPrefab(path, _pool, async: false, AssetLoadFlag.StrongReferences, 0) && AssetLoader.IsInPool(path, _pool));
            }
            Assert.Equal((1, 1), (RefsOf("10"), _pool.TotalInstanceCount));
        }
        // The instances have to go first; then the template counts as unused, and removing it
        // gives back the last reference to the bundle.
        _pool.Clear(true);
        Assert.True(_pool.RemoveUnusedPool(Template));
        Assert.Equal((0, 0), (RefsOf("10"), _pool.prefabs.Count));
    }

    /// <summary>
    /// Fails at once if the loader does not accept the request. The id that is returned can be used
    /// to cancel it.
    /// </summary>
    static ID64 Ask(SpawnPool pool, Action<Transform?> done, string path = Template, ThreadPriority priority = ThreadPriority.Normal)
    {
        ID64 request = default;
        Assert.True(AssetLoader.LoadPrefabFromPoolAsync(
            path, (instance, _) => done(instance), null, pool, ref request, AssetLoadOption.InstantiatePrefab, AssetLoadFlag.StrongReferences, 0, null,
            new EnginePriority { threadPriority = priority }));
        return request;
    }

    /// <summary>
    /// The loader is ticked before the condition is asked, so an answer given in a frame is seen in
    /// that same frame.
    /// </summary>
    static void Until(Func<bool> condition) => StepUntil(() =>
    {
        AssetLoader.TickAsyncLoading();
        return condition();
    });
}
