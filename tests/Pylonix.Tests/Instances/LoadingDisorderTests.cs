/*
 * Plays random sequences of loads, spawns, cancellations, returns and lost files against the asset
 * loader, and reports the first rule that is broken. Play runs one sequence: Do carries out each
 * deed, Keep notes what was got in _held, and Ask and Answer count how often each request is told.
 * An answer may set off one more deed, in the middle of the loader's own work. After the steps
 * Play waits for open requests, gives everything back and expects no references to be left. The
 * same pools and stage serve one sequence after the other, so each has to clean up behind itself.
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

/// <summary>
/// The same few assets, loaded in all ways at once and given back at random, also by those who are told of them, while files of bundles come and go.
/// Whoever holds one can use it, who waits is told once, and in the end nothing is held.
/// </summary>
public sealed class LoadingDisorderTests : IDisposable
{
    /// <summary>
    /// Pass has to stay the last: the random choice for Then leaves out the last value, so that no
    /// answer runs frames from within a frame.
    /// </summary>
    enum Deed { Load, LoadLater, LoadAsTexture, Share, ShareLater, Spawn, SpawnLater, Cancel, GiveBack, SweepCache, ClearPool, CloseBundles, Lose, Find, Pass }

    /// <param name="Do">What.</param>
    /// <param name="Which">The bundle and the pool; or the request or holding, counted from the latest.</param>
    /// <param name="Then">What who is told of an asset does.</param>
    readonly record struct Step(Deed Do, int Which, Deed Then);

    /// <summary>Something that is held, until it is given back.</summary>
    readonly record struct Held(Func<bool> IsThere, Action GiveBack);

    sealed class Request
    {
        /// <summary>
        /// Stays zero for a shared load, which is therefore passed over by Cancel.
        /// </summary>
        internal ID64 Id;
        internal int Answers;
        internal bool IsCancelled;
    }

    const AssetLoadFlag Strong = AssetLoadFlag.StrongReferences;

    static readonly string[] s_ids = ["10", "20"];

    readonly BundleStage _stage = new BundleStage().Add("10", ["20"]).Add("20").Open();
    readonly SpawnPool[] _pools;
    readonly List<Held> _held = [];
    /// <summary>The bundles whose files are missing.</summary>
    readonly HashSet<string> _lost = [];
    readonly List<Request> _requests = [];
    string? _fault;
    /// <summary>
    /// _isOver stops answers from setting off new deeds. _wasAnyLost stays true for the rest of a
    /// sequence, even when the file is back, because a request may have failed in the meantime and
    /// be answered only later.
    /// </summary>
    bool _isOver, _wasAnyLost;

    Action? _lateUpdate;

    public LoadingDisorderTests()
    {
        // Every frame has time: else the answers would depend on what the machine does besides.
        (BaseLoadReq._ItsTimeToAsyncLoadHook, AssetBundleManager._ItsTimeToABMStepFowardHook) = (static (_, _, _, _, _) => true, static (_, _) => true);
        // Late updates are collected here and run by Pass. Both functions return true in any case,
        // since taking away the last action leaves null behind.
        EngineUtils.SetGlobalLateUpdateRegister([(action, _) => (_lateUpdate += action) != null, (action, _) => (_lateUpdate -= action) == null || true]);
        GameObjectPool.Create();
        _pools = [GameObjectPool.GetPool("First", false), GameObjectPool.GetPool("Second", false)];
    }

    public void Dispose()
    {
        foreach (SpawnPool pool in _pools) EngineObject.DestroyImmediate(pool.gameObject);
        AssetManager.sharedInstance!.Clear();
        _stage.Dispose();
        EngineUtils.SetGlobalLateUpdateRegister(null);
        (BaseLoadReq._ItsTimeToAsyncLoadHook, AssetBundleManager._ItsTimeToABMStepFowardHook) = (null, null);
    }

    [Fact]
    public void Assets_may_be_asked_for_and_given_back_at_any_moment()
    {
        Deed[] deeds = Enum.GetValues<Deed>();
        // Which runs from 0 to 3 and covers both bundles with both pools: 3 means bundle 20 and
        // the second pool.
        RandomSteps.Check(120, 25, random => new Step(deeds[random.Next(deeds.Length)], random.Next(4), deeds[random.Next(deeds.Length - 1)]), Play);
    }

    /// <summary>
    /// Returns the first fault, or null if there is none. A fault ends the steps but not the
    /// cleaning up, else the next sequence would start with what this one left.
    /// </summary>
    string? Play(IReadOnlyList<Step> steps)
    {
        (_fault, _isOver, _wasAnyLost) = (null, false, false);
        _requests.Clear();
        foreach (Step step in steps)
        {
            Do(step.Do, step.Which, step);
            if (!_held.TrueForAll(static held => held.IsThere())) _fault ??= $"something that is held has gone after {step}";
            if (_fault != null) break;
        }
        // From here on answers begin nothing new, so the wait below has an end.
        _isOver = true;
        TestHost.PassUntil(() => !IsAnybodyWaiting(), seconds => Pass(1, seconds));
        if (_requests.Find(static request => request.Answers != (request.IsCancelled ? 0 : 1)) is { } wrong)
            _fault ??= $"a request was answered {wrong.Answers} times, cancelled: {wrong.IsCancelled}";
        if (!_held.TrueForAll(static held => held.IsThere())) _fault ??= "something that is held has gone at the end";
        foreach (Held held in _held) held.GiveBack();
        _held.Clear();
        foreach (SpawnPool pool in _pools) pool.Clear(true);
        AssetManager.sharedInstance!.Clear();
        // A copy of the set is walked, because Find takes the id out of it. With all files back,
        // the next sequence starts from a whole stage.
        foreach (string id in _lost.ToArray()) Find(id);
        // What a load in the background needed stays for some hundred frames.
        bool isFree = TestHost.PassUntil(static () => !Array.Exists(s_ids, static id => RefsOf(id) != 0), seconds => Pass(1, seconds));
        if (!isFree) _fault ??= $"references are left: {RefsOf("10")} and {RefsOf("20")}";
        return _fault;
    }

    bool IsAnybodyWaiting() => _requests.Exists(static request => request is { Answers: 0, IsCancelled: false });

    /// <summary>
    /// Then is null for a deed that an answer has set off, so a chain ends after one link. A deed
    /// whose guard does not hold does nothing.
    /// </summary>
    void Do(Deed deed, int which, Step? then)
    {
        string id = s_ids[which % 2], text = $"Assets/{id}.txt", template = $"Assets/{id}.prefab";
        SpawnPool pool = _pools[which / 2];
        Request? request = _requests.Count > which ? _requests[^(which + 1)] : null;
        switch (deed)
        {
            case Deed.Load:
                HandleRef<AssetObject> loaded = AssetLoader.Load(text, typeof(TextAsset), Strong);
                // Stricter than Keep: once all files are back, a direct load has to succeed, even
                // if one was missing earlier in the sequence.
                if (loaded.IsNull() && _lost.Count == 0) _fault ??= "a load got nothing, although all files are there";
                Keep(loaded, id);
                break;
            case Deed.LoadAsTexture:
                if (!AssetLoader.Load(text, typeof(Texture2D), Strong).IsNull()) _fault ??= "a text was loaded as a texture";
                break;
            case Deed.LoadLater:
                Ask(then, told => AssetLoader.LoadAsync(text, (asset, _) => told(() => Keep(asset, id)), null, typeof(TextAsset), Strong));
                break;
            case Deed.Share: Keep(AssetManager.sharedInstance!.Load(text, typeof(TextAsset), AssetTag.None, Strong), id); break;
            case Deed.ShareLater:
                // The callback reads this variable when it runs, so it has the handle only if the
                // answer comes after LoadAsync has returned.
                HandleRef<IAssetHandle> handle = default;
                var waiting = new Request();
                _requests.Add(waiting);
                handle = AssetManager.sharedInstance!.LoadAsync(
                    text, (_, _, _) => Answer(waiting, then, () => Keep(handle, id)), null, typeof(TextAsset), AssetTag.None, Strong);
                break;
            case Deed.Spawn: Keep(AssetLoader.LoadPrefabFromPool(template, pool, AssetLoadOption.InstantiatePrefab, Strong, 1).Item2, pool); break;
            case Deed.SpawnLater:
                Ask(then, told =>
                {
                    ID64 spawn = default;
                    AssetLoader.LoadPrefabFromPoolAsync(
                        template, (instance, _) => told(() => Keep(instance, pool)), null, pool, ref spawn, AssetLoadOption.InstantiatePrefab, Strong, 1);
                    return spawn;
                });
                break;
            case Deed.Cancel when request is { Answers: 0, IsCancelled: false } && request.Id != ID64.Zero:
                ID64 cancelled = request.Id;
                // If the loader refuses to cancel, the request counts as open and must still be
                // answered once.
                request.IsCancelled = AssetLoader.CancelAsyncLoading(ref cancelled);
                break;
            case Deed.GiveBack when _held.Count > which:
                Held held = _held[^(which + 1)];
                _held.Remove(held);
                held.GiveBack();
                break;
            case Deed.SweepCache: AssetManager.sharedInstance!.Sweep(true); break;
            case Deed.ClearPool: pool.TrimUnusedPools(0); break;
            case Deed.CloseBundles: Manager.Sweep(true); break;
            case Deed.Lose when _lost.Add(id):
                _stage.DeleteFile(id);
                _wasAnyLost = true;
                break;
            case Deed.Find when _lost.Contains(id): Find(id); break;
            case Deed.Pass: Pass(which + 1); break;
        }
    }

    void Find(string id)
    {
        _lost.Remove(id);
        _stage.WriteFile(id);
    }

    /// <summary>
    /// The request is listed before the load begins, so that an answer given during begin is
    /// counted too; its Id is known only afterwards.
    /// </summary>
    void Ask(Step? then, Func<Action<Action>, ID64> begin)
    {
        var request = new Request();
        _requests.Add(request);
        request.Id = begin(keep => Answer(request, then, keep));
    }

    /// <summary>
    /// What was got is kept before the next deed runs, so a GiveBack with Which 0 can return the
    /// very thing that has just arrived.
    /// </summary>
    void Answer(Request request, Step? then, Action keep)
    {
        request.Answers++;
        keep();
        if (!_isOver && then is { } step) Do(step.Then, step.Which, null);
    }

    void Keep(HandleRef<AssetObject> asset, string id)
    {
        // The asset gets this test as its owner; giving it back deletes it through the captured
        // variable, which IsThere reads as well.
        asset.refvalue?.SetOwner(AssetObject.Owner.Scope_Custom, this);
        Keep(() => Read(asset) == "text of " + id, () => AssetObject.Delete(ref asset));
    }

    void Keep(HandleRef<IAssetHandle> shared, string id) =>
        Keep(() => Read(shared.refvalue?.asset ?? default) == "text of " + id, () => shared.refvalue?.Dispose());

    void Keep(Transform? instance, SpawnPool pool) => Keep(() => instance != null && pool.IsSpawned(instance), () => pool.Despawn(instance, true, false));

    /// <summary>
    /// A result that is empty or wrong on arrival is not held. It is a fault only if no file was
    /// lost in this sequence.
    /// </summary>
    void Keep(Func<bool> isThere, Action giveBack)
    {
        if (isThere()) _held.Add(new Held(isThere, giveBack));
        else if (!_wasAnyLost) _fault ??= "somebody got nothing";
    }

    /// <summary>
    /// One frame steps the bundles first, then the loader that uses them, then the late updates.
    /// </summary>
    void Pass(int frames, double seconds = 0.01)
    {
        for (int i = 0; i < frames; i++)
        {
            BundleStage.Step(1, seconds);
            AssetLoader.TickAsyncLoading();
            _lateUpdate?.Invoke();
        }
    }
}
