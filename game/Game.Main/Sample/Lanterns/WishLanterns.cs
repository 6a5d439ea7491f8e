using System.Collections.Generic;
using Engine;

namespace PlumeGame;

/// <summary>The lanterns in the trees bear the players' wishes on strips of paper. Whoever stands at one can read it, and write.</summary>
sealed class WishLanterns : Behaviour
{
    const float Reach = 2.6f, HeroHeight = 1.5f, SecondsOfRest = 0.2f;

    readonly List<GameObject?> _papers = [];
    IReadOnlyList<Transform> _lanterns = [];
    Hero _hero = null!;
    WishCard? _card;
    int _first;
    /// <summary>Seconds since the hero has stopped.</summary>
    float _rest;

    /// <param name="hero">Who has to come near to read a wish.</param>
    /// <param name="lanterns">The lanterns of this place.</param>
    /// <param name="first">The number of the first one among the lanterns of all places.</param>
    internal void Begin(Hero hero, IReadOnlyList<Transform> lanterns, int first)
    {
        (_hero, _lanterns, _first) = (hero, lanterns, first);
        _card = WishCard.Make(transform);
        for (int i = 0; i < lanterns.Count; i++)
        {
            _papers.Add(null);
            if (Wishes.Find(first + i) != null) HangPaper(i);
        }
        Wishes.Written += Celebrate;
    }

    /// <summary>Has to be called before the lanterns go back to their pool.</summary>
    internal void End()
    {
        Wishes.Written -= Celebrate;
        foreach (GameObject? paper in _papers)
        {
            if (paper != null) Destroy(paper);
        }
        _papers.Clear();
    }

    void Update()
    {
        Vector3 hero = _hero.transform.position;
        int nearest = -1;
        float away = Reach * Reach;
        for (int i = 0; i < _lanterns.Count; i++)
        {
            Vector3 way = _lanterns[i].position - hero;
            float distance = way.x * way.x + way.z * way.z;
            if (distance < away) (nearest, away) = (i, distance);
        }
        _rest = _hero.IsWalking ? 0 : _rest + Time.deltaTime;
        // Neither in the way of who only passes by, nor below the paper on which the player writes.
        bool isReading = nearest >= 0 && _rest > SecondsOfRest && !GameWindows.IsOpen<WishWindow>();
        if (_card != null) _card.Show(_first + nearest, isReading ? _lanterns[nearest] : null, hero + new Vector3(0, HeroHeight, 0));
    }

    void Celebrate(int number)
    {
        int index = number - _first;
        if (index < 0 || index >= _lanterns.Count) return;
        HangPaper(index);
        Effects.Play("Sparks", _lanterns[index].position);
        Sounds.Play("Lantern");
    }

    void HangPaper(int index)
    {
        if (_papers[index] == null) _papers[index] = Templates.Place("UI/WishPaper.prefab", _lanterns[index]);
    }
}
