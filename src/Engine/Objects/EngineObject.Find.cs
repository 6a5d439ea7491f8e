/*
 * Walks the roots of the loaded scenes in order and asks each root's object for components of a
 * type. The first match ends a single search, while the plural form goes through all the roots.
 * The generic forms hand typeof(T) to the Type forms and convert what comes back.
 */
using System;
using System.Collections.Generic;

namespace Engine;

public abstract partial class EngineObject
{
    /// <summary>The first one in the loaded scenes; on active objects only, unless inactive ones are asked for.</summary>
    public static EngineObject? FindObjectOfType(Type type, bool inactive = false)
    {
        // A GameObject is looked for by way of its Transform, then led back from it; no match
        // gives null.
        if (type == typeof(GameObject)) return (FindObjectOfType(typeof(Transform), inactive) as Transform)?.gameObject;
        foreach (SceneData scene in SceneData.Loaded)
        {
            foreach (Transform root in scene.RootSpan)
            {
                if (root.gameObject.GetComponentInChildren(type, inactive) is { } found) return found;
            }
        }
        return null;
    }

    public static EngineObject[] FindObjectsOfType(Type type, bool inactive = false)
    {
        if (type == typeof(GameObject)) return Array.ConvertAll(FindObjectsOfType<Transform>(inactive), transform => (EngineObject)transform.gameObject);
        // One list gathers the matches of all roots, so finding nothing gives an empty array, not
        // null.
        List<Component> found = [];
        foreach (SceneData scene in SceneData.Loaded)
        {
            foreach (Transform root in scene.RootSpan) root.gameObject.AddComponentsInChildrenTo(type, inactive, found);
        }
        return [.. found];
    }

    public static T? FindObjectOfType<T>(bool inactive = false) where T : class => FindObjectOfType(typeof(T), inactive) as T;

    /// <summary>
    /// The cast goes through object because the compiler allows none from EngineObject to a T known
    /// only as a class.
    /// </summary>
    public static T[] FindObjectsOfType<T>(bool inactive = false) where T : class =>
        Array.ConvertAll(FindObjectsOfType(typeof(T), inactive), found => (T)(object)found);
}
