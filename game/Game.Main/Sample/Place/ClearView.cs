using System.Collections.Generic;
using Engine;
using Morvek.Gfx;

namespace PlumeGame;

/// <summary>
/// What a place marks for it turns clear while it stands between the viewer and the hero: reeds anywhere, a tree only where it would fill the picture. Farther
/// away the hero's outline shows through it.
/// </summary>
sealed class ClearView : Behaviour
{
    const float Chest = 0.6f, Width = 0.7f, Tall = 2.4f, NearEye = 2.5f;

    Hero _hero = null!;
    SceneObjectCache.MaterialDynamicBinding[] _things = [];
    bool[] _isClear = [];
    readonly List<Material?> _materials = [];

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
            bool isTree = thing.size.y > Tall;
            if (!isTree) thing.Expand(Width);
            bool isInTheWay = thing.IntersectRay(sight, out float distance) && distance < (isTree ? NearEye : way.magnitude);
            if (isInTheWay == _isClear[i]) continue;
            _isClear[i] = isInTheWay;
            SceneObjectCache.ActiveMaterialDynamicBinding(_things[i], isInTheWay, null, _materials);
        }
    }
}
