using System.Collections.Generic;
using Engine;

namespace Morvek.Gfx;

/// <summary>Other objects are there as long as this one is.</summary>
public sealed class GameObjectNodeRef : Behaviour
{
    public Bounds bounds;
    public bool showBounds;
    public List<Item>? gameObjects;

    public struct Item
    {
        public GameObject? gameObject;
        /// <summary>What it is without this component.</summary>
        public bool activeSelf;
    }

    void OnEnable() => Activate(true);
    void OnDisable() => Activate(false);

    void OnDestroy()
    {
        foreach (Item item in gameObjects ?? [])
        {
            if (item.gameObject != null) item.gameObject.SetActive(item.activeSelf);
        }
    }

    void Activate(bool active)
    {
        foreach (Item item in gameObjects ?? [])
        {
            if (item.gameObject != null) item.gameObject.SetActive(active);
        }
    }
}
