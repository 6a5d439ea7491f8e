using System.Collections.Generic;
using Engine;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>What a place marks as thin, such as reeds, turns clear while it stands between the viewer and the hero.</summary>
sealed class ClearView : Behaviour
{
    const float Chest = 0.6f, Width = 0.7f;

    [NotStored] Hero _hero = null!;
    [NotStored] SceneObjectCache.MaterialDynamicBinding[] _things = [];
    [NotStored] bool[] _isClear = [];
    [NotStored] readonly List<Material?> _materials = [];

    internal void Begin(Hero hero)
    {
        _hero = hero;
        _things = SceneObjectCache.firstSharedInstance?.m_graphicOccluders ?? [];
        _isClear = new bool[_things.Length];
        enabled = _things.Length > 0;
    }

    void LateUpdate()
    {
        Vector3 eye = Camera.main!.transform.position, way = _hero.transform.position + new Vector3(0, Chest, 0) - eye;
        var sight = new Ray(eye, way);
        for (int i = 0; i < _things.Length; i++)
        {
            Bounds thing = _things[i].renderer!.bounds;
            thing.Expand(Width);
            bool isInTheWay = thing.IntersectRay(sight, out float distance) && distance < way.magnitude;
            if (isInTheWay == _isClear[i]) continue;
            _isClear[i] = isInTheWay;
            SceneObjectCache.ActiveMaterialDynamicBinding(_things[i], isInTheWay, null, _materials);
        }
    }
}
