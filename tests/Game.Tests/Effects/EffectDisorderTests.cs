/*
 * Plays random sequences of steps against the VFXManager and looks for effects that end too often
 * or never get back to their pool. RandomSteps.Check makes the sequences and hands each to Play,
 * which carries out the steps through Do, cleans up, and returns a description of the first fault
 * or null. Start attaches a listener to each new effect that counts its ends and may carry out one
 * more deed from inside the notification. The manager and its pool outlive a sequence, so Play
 * first clears what the one before left.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;

namespace Game.Tests.Effects;

/// <summary>
/// The game's effects, played, stopped and ended at random, also by those who hear that one has ended. Each is seen, ends once, and is back in its pool
/// when nobody wants it any more.
/// </summary>
public sealed class EffectDisorderTests : IDisposable
{
    const int Tag = 5, OtherLayer = 9;

    /// <summary>
    /// Pass must stay last: the deed for a listener is drawn from all but the last value, so that
    /// no listener lets time pass while the manager is busy with an end.
    /// </summary>
    enum Deed { Play, PlayOn, PlayElsewhere, PlayAgain, Stop, Finish, Remove, RemoveAll, Silence, LoseParent, Copy, Tidy, Fail, Pass }

    /// <param name="Do">What.</param>
    /// <param name="Which">The effect that it is done to, counted from the latest; or which template, or how long.</param>
    /// <param name="Then">What who hears of the end of a new effect does.</param>
    readonly record struct Step(Deed Do, int Which, Deed Then);

    sealed class Played
    {
        /// <summary>
        /// Plays starts at 1 because the record is made once the effect is playing, and each replay
        /// adds one. Ends may not exceed it.
        /// </summary>
        internal int Id, Plays = 1, Ends;
    }

    static readonly string[] s_effects = ["Sparks", "Dust", "Twinkle"];

    readonly InstalledAssets _bundles = new();
    readonly List<Played> _played = [];
    readonly List<Transform> _copies = [];
    string? _fault;
    bool _isOver;

    static VFXManager Manager => VFXManager.sharedInstance!;

    public void Dispose() => _bundles.Dispose();

    [Fact]
    public void Effects_may_be_ended_in_any_way()
    {
        Deed[] deeds = Enum.GetValues<Deed>();
        RandomSteps.Check(250, 20, random => new Step(deeds[random.Next(deeds.Length)], random.Next(3), deeds[random.Next(deeds.Length - 1)]), Play);
    }

    string? Play(IReadOnlyList<Step> steps)
    {
        // The list is copied first, since destroying an instance may change the list that is being
        // walked.
        foreach (Transform left in Manager.pool!.spawned.ToArray()) EngineObject.DestroyImmediate(left.gameObject);
        Manager.Tick(0);
        (_fault, _isOver) = (null, false);
        _played.Clear();
        foreach (Step step in steps)
        {
            Do(step.Do, step.Which, step);
            foreach (Played one in _played)
            {
                if (one.Ends > one.Plays) _fault ??= $"an effect played {one.Plays} times and ended {one.Ends} times";
            }
            if (_fault != null) break;
        }
        // From here on listeners only count. Otherwise an end caused by the cleanup could start
        // new effects, and the final count would not reach zero.
        _isOver = true;
        foreach (Played one in _played) Manager.Remove(one.Id);
        Pass(4);
        if (_copies.Exists(static copy => copy.childCount > 0)) _fault ??= "a copy has an effect that nobody ends";
        foreach (Transform copy in _copies) EngineObject.DestroyImmediate(copy.gameObject);
        _copies.Clear();
        // Destroyed instances compare equal to null and are not counted as missing from the pool.
        int stray = Manager.pool!.spawned.Count(static instance => instance != null);
        if (Manager.activeCount + stray + Manager.GetTaggedCounter(Tag) != 0)
            _fault ??= $"{Manager.activeCount} effects go on, {stray} are out of their pool, {Manager.GetTaggedCounter(Tag)} are counted";
        return _fault;
    }

    void Do(Deed deed, int which, Step? then)
    {
        // Which counts back from the latest: 0 is the last effect played and 2 the third last.
        // With fewer played there is none, and id 0 is looked up.
        Played? played = _played.Count > which ? _played[^(which + 1)] : null;
        VFXBase? other = Manager.Get(played?.Id ?? 0);
        switch (deed)
        {
            case Deed.Play or Deed.PlayOn or Deed.PlayElsewhere: Start(s_effects[which], deed, then); break;
            case Deed.Pass: Pass(which * 0.5f + 0.02f); break;
            case Deed.PlayAgain when other != null:
                played!.Plays++;
                other.Play(-1, true);
                break;
            case Deed.Stop: other?.Stop(); break;
            case Deed.Finish: other?.Finish(); break;
            case Deed.Remove: Manager.Remove(other); break;
            case Deed.RemoveAll: Manager.RemoveByTag(Tag); break;
            case Deed.Tidy: Manager.ClearPool(false); break;
            // Only listeners pass null for then, so the exception is thrown solely from inside a
            // notification; as a step of its own, Fail does nothing.
            case Deed.Fail when then == null: throw new InvalidOperationException("on purpose");
            // Copying the parent also copies the effect below it, which the manager never started.
            // Play checks at the end that such copies have lost their children.
            case Deed.Copy when other != null && other.transform.parent is { name: "parent" } owner: _copies.Add(EngineObject.Instantiate(owner)); break;
            case Deed.Silence: other?.StopEmitting(); break;
            case Deed.LoseParent when other != null && other.transform.parent is { name: "parent" } parent:
                EngineObject.DestroyImmediate(parent.gameObject);
                break;
        }
    }

    void Start(string name, Deed deed, Step? then)
    {
        int layer = deed == Deed.PlayElsewhere ? OtherLayer : 0;
        var how = new VFXPlayAtParams(name, vfxTag: Tag, layer: layer == 0 ? VFXPlayAtParams.AnyLayer : layer)
        {
            playOnce = deed != Deed.PlayOn, parent = new GameObject("parent").transform,
        };
        int id = Manager.PlayAt(ref how, out VFXBase? effect);
        // An instance from the pool may carry traces of its last use, so the state, speed and
        // layer are checked at each start.
        if (effect is not { state: VFXState.Playing, speedScale: 1 } || effect.gameObject.layer != layer)
        {
            _fault ??= $"{name} does not play, but is {effect?.state}, on layer {effect?.gameObject.layer}";
            return;
        }
        var played = new Played { Id = id };
        _played.Add(played);
        effect.onFinish = ActionClosure.Create(() =>
        {
            played.Ends++;
            // Passing null on means that an effect started by a listener gets a listener that only
            // counts, so a chain of deeds ends after one link.
            if (!_isOver && then is { } step) Do(step.Then, step.Which, null);
        });
    }

    void Pass(float seconds)
    {
        // Time goes in steps of 0.05, rounded up: 0.02 makes one step and 1.02 makes 21.
        for (; seconds > 0; seconds -= 0.05f)
        {
            _bundles.Host.Step(0.05f);
            Manager.Tick(0.05f);
        }
    }
}
