/*
 * Switches a list of objects on and off together with its own object, and on destruction gives
 * them the state stored in Item.activeSelf. A missing list counts as empty, and missing objects
 * are skipped.
 */
using System.Collections.Generic;
using Engine;

namespace Morvek.Gfx;

/// <summary>Activates other objects as long as this one is active.</summary>
public sealed class GameObjectNodeRef : Behaviour
{
    public Bounds bounds;
    public bool showBounds;
    public List<Item>? gameObjects;

    public struct Item
    {
        public GameObject? gameObject;
        /// <summary>Whether the object was active before.</summary>
        public bool activeSelf;
    }

    void OnEnable() => Activate(true);
    void OnDisable() => Activate(false);

    void OnDestroy()
    {
        foreach (Item item in gameObjects ?? [])
        {
            // When an active object is destroyed OnDisable runs first, so this has the last word.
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
