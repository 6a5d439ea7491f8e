/*
 * Keeps a list of acorns that lie or fall near the trees of a place. Begin collects the trees and
 * lays up to seven acorns at rest; Update then moves each one and calls Pick when the hero is
 * close enough, which credits Basket and may have Grow look for a new spot. Hero.Bumped leads to
 * Shake, which drops an extra one beside the tree. Grow and Shake both end in Lay, which takes a
 * model and adds it to the list; End gives the models back.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Plugins.AOT;
using ZUVovadar;

namespace PlumeGame;

/// <summary>Glowing acorns below the trees. Whoever comes near has them, and another one falls elsewhere.</summary>
sealed class Acorns : Behaviour
{
    const string Template = "Models/Acorn/Acorn";
    const int Count = 7;
    const float Grasp = 0.85f, Size = 1.5f, FallHeight = 2.6f, MarkHeight = 1.2f, Gravity = 9, Bounce = 0.35f, Apart = 2.5f, Farthest = 13;
    const float SecondsBetweenShakes = 4;

    sealed class Acorn(Transform model, float ground)
    {
        internal readonly Transform Model = model;
        internal readonly float Ground = ground;
        internal float Speed;
        internal bool IsFalling = true;
    }

    readonly List<Acorn> _acorns = new(Count + 1);
    Transform[] _trees = [];
    Hero _hero = null!;
    readonly Tremor _tremor = new();
    GOU_BatchedFlutteringTextRenderer? _marks;
    RandomStream _random = new(Environment.TickCount);
    float _nextShake;

    internal IEnumerable<Vector3> Places => _acorns.Select(static acorn => acorn.Model.position);

    internal void Begin(Hero hero, Transform place)
    {
        _hero = hero;
        _trees = [.. place.GetComponentsInChildren<Transform>().Where(static thing => thing.name == "Tree" && thing.position.magnitude < Farthest)];
        _marks = FindMarks.Begin(Camera.main!.transform.rotation);
        hero.Bumped += Shake;
        for (int i = 0; i < Count; i++) Grow(isFalling: false);
    }

    internal void End()
    {
        foreach (Acorn acorn in _acorns) Models.GiveBack(acorn.Model);
        _acorns.Clear();
        Models.GiveBack(_marks);
    }

    void Update()
    {
        // Backwards, because Pick removes entry i and may append another: neither shifts an entry
        // that is still to be visited.
        for (int i = _acorns.Count - 1; i >= 0; i--)
        {
            Acorn acorn = _acorns[i];
            if (acorn.IsFalling) Fall(acorn);
            else acorn.Model.eulerAngles = new Vector3(0, Time.time * 40 + i * 50, 12);
            // Height counts too: an acorn that starts 2.6 above the ground beside the hero has to
            // drop most of the way first.
            if ((acorn.Model.position - _hero.transform.position).sqrMagnitude < Grasp * Grasp) Pick(i);
        }
    }

    void Pick(int index)
    {
        Acorn acorn = _acorns[index];
        _acorns.RemoveAt(index);
        Effects.Play("Sparks", acorn.Model.position + new Vector3(0, 0.25f, 0));
        _marks?.Raise(acorn.Model.position + new Vector3(0, MarkHeight, 0));
        Sounds.Play("Chime");
        VibrationAPI.VibratePop();
        Models.GiveBack(acorn.Model);
        Basket.Add();
        // Shaken acorns come on top of the seven: with eight around, a pick leaves seven and
        // nothing new grows.
        if (_acorns.Count < Count) Grow(isFalling: true);
    }

    static void Fall(Acorn acorn)
    {
        acorn.Speed += Gravity * Time.deltaTime;
        Vector3 at = acorn.Model.position;
        at.y -= acorn.Speed * Time.deltaTime;
        if (at.y <= acorn.Ground)
        {
            at.y = acorn.Ground;
            acorn.Speed *= -Bounce;
            // Speed is positive downwards. A fall from 2.6 lands at about 6.8 and bounces up at
            // 2.4, then at 0.84; the third landing gives 0.29, which is under the limit of 0.4,
            // and the acorn rests.
            acorn.IsFalling = acorn.Speed < -0.4f;
        }
        acorn.Model.position = at;
    }

    /// <summary>Who runs into a tree shakes one down.</summary>
    void Shake(Collider thing)
    {
        Transform? tree = thing.transform.parent;
        if (tree == null || tree.name != "Tree") return;
        Sounds.Play("Rustle");
        _tremor.Shake(tree);
        // Each bump into a tree rustles and sways it, but an acorn drops at most once in four
        // seconds, whichever tree is hit.
        if (Time.time < _nextShake) return;
        _nextShake = Time.time + SecondsBetweenShakes;
        Vector3 aside = (_hero.transform.position - tree.position).normalized * 1.4f;
        Lay(tree.position + aside + new Vector3(aside.z, 0, -aside.x) * 0.6f, isFalling: true);
    }

    void Grow(bool isFalling)
    {
        if (_trees.Length == 0) return;
        for (int attempt = 0; attempt < 40; attempt++)
        {
            Transform tree = _trees[_random.Range(0, _trees.Length)];
            float angle = _random.Range(0, MathF.Tau), away = _random.Range(1.1f, 2) * tree.localScale.x;
            Vector3 place = tree.position + new Vector3(MathF.Sin(angle) * away, 0, MathF.Cos(angle) * away);
            // Being 2.5 away from the hero, against a grasp of 0.85, keeps a new acorn from being
            // picked at once. After 40 misses none is added, until a later pick calls Grow again.
            bool isFree = _acorns.TrueForAll(other => (other.Model.position - place).magnitude > Apart) && (place - _hero.transform.position).magnitude > Apart;
            if (!isFree || place.magnitude > Farthest || !Ground.IsDry(place)) continue;
            Lay(place, isFalling);
            return;
        }
    }

    void Lay(Vector3 place, bool isFalling)
    {
        if (Models.Take(Template) is not { } model) return;
        place = Ground.Put(place);
        model.transform.localScale = Vector3.one * Size;
        model.transform.position = place + new Vector3(0, isFalling ? FallHeight : 0, 0);
        _acorns.Add(new Acorn(model.transform, place.y) { IsFalling = isFalling });
    }
}
