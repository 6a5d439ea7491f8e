using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Each time the hero comes to the stone table he hums a line, in the player's language. The music steps back for it.</summary>
sealed class Humming : Behaviour
{
    const float Near = 1.7f, Far = 4;

    Hero _hero = null!;
    Transform _table = null!;
    bool _isThere;

    internal static void Begin(Hero hero, Transform place)
    {
        if (place.Find("StoneTable") is not { } table) return;
        Humming humming = EngineUtils.RequireComponent<Humming>(table.gameObject)!;
        (humming._hero, humming._table) = (hero, table);
    }

    void Update()
    {
        if (_hero == null) return;
        float away = (_hero.transform.position - _table.position).magnitude;
        if (away < Near && !_isThere) Sounds.Play("Hum");
        _isThere = away < Near || _isThere && away < Far;
    }
}
