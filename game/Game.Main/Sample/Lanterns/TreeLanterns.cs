using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Core;

namespace PlumeGame;

/// <summary>On lantern night paper lanterns hang in the trees around the middle of a place, and light the ground.</summary>
sealed class TreeLanterns : Behaviour
{
    const string Template = "Models/Lantern/Lantern";
    /// <summary>Another kind, which an update brings with a sound of its own.</summary>
    const string StarTemplate = "Models/StarLantern/StarLantern", StarSound = "StarLantern";
    internal const string StarSounds = "Sound/StarLantern.xml";
    const int EveryNthIsStar = 3;
    const float EarShot = 2.6f;
    const float Nearest = 3, Farthest = 11, Size = 0.85f, Swing = 5, StringBelowBranches = 0.48f, SwingsPerSecond = 0.25f;

    /// <summary>The rank is that of the light before it hung here: the next one of its pool may light the hero's way.</summary>
    readonly List<(Transform Model, Light? Light, float Rank)> _lanterns = [];
    bool _hasStars;
    /// <summary>The star lantern at which the hero stands: it rings when he comes.</summary>
    int _ringing = -1;
    Hero _hero = null!;

    internal static bool HasStars => AssetLoader.Exists("Assets/Resources/" + StarTemplate + ".prefab", null);
    internal IEnumerable<Transform> Lanterns => _lanterns.Select(static lantern => lantern.Model);

    internal void Begin(Hero hero, Transform place, int count)
    {
        _hero = hero;
        _hasStars = HasStars;
        IEnumerable<Transform> trees = place.GetComponentsInChildren<Transform>()
            .Where(static thing => thing.name == "Tree" && thing.position.magnitude is > Nearest and < Farthest)
            .OrderBy(static tree => tree.position.magnitude);
        foreach (Transform tree in trees.Take(count))
        {
            if (Models.Take(IsStar(_lanterns.Count) ? StarTemplate : Template) is not { } lantern) return;
            // Below the lowest branches, on the side of the viewer: the string ends among them.
            float reach = 0.56f * tree.localScale.x;
            lantern.transform.position = tree.position + new Vector3(reach * 0.5f, 0.62f * tree.localScale.x - StringBelowBranches * Size, -reach * 1.1f);
            lantern.transform.localScale = Vector3.one * Size;
            Light? light = lantern.GetComponentInChildren<Light>();
            _lanterns.Add((lantern.transform, light, light != null ? light.bounceIntensity : 0));
        }
    }

    internal void End()
    {
        foreach (var (lantern, light, rank) in _lanterns)
        {
            if (light != null) light.bounceIntensity = rank;
            Models.GiveBack(lantern);
        }
        _lanterns.Clear();
    }

    bool IsStar(int index) => _hasStars && index % EveryNthIsStar == 0;

    void Update()
    {
        int near = -1;
        for (int i = 0; i < _lanterns.Count; i++)
        {
            var (lantern, light, _) = _lanterns[i];
            lantern.localEulerAngles = new Vector3(0, 0, MathF.Sin((Time.time * SwingsPerSecond + i * 0.3f) * MathF.Tau) * Swing);
            // More lights than can shine at once: those with the least bounce intensity do, here the ones near the hero.
            float away = (lantern.position - _hero.transform.position).magnitude;
            if (light != null) light.bounceIntensity = away;
            if (away < EarShot && IsStar(i)) near = i;
        }
        if (near != _ringing && near >= 0) Sounds.Play(StarSound);
        _ringing = near;
    }
}
