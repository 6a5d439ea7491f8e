/*
 * Finds, takes and adds components, and copies or resets transforms. The RequireComponent methods
 * return the component that is there or add one; most ask the object itself, but the overload with
 * a list relies on a list read earlier and takes from it through PopComponent or FindComponent.
 * The two PopComponent methods differ in what they do to the order of the list. The transform
 * helpers mix world and local values, so a change has to mind which of the two each one reads and
 * writes.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

partial class EngineUtils
{
    public static Component? FindComponent(List<Component> list, Type type) => list.Find(type.IsInstanceOfType);
    public static T? FindComponent<T>(List<Component> list) where T : class => list.Find(static component => component is T) as T;

    /// <summary>
    /// Keeps the order of the rest, at the price of moving up everything behind the removed one.
    /// Null when nothing fits.
    /// </summary>
    public static Component? PopComponent(List<Component> list, Type type)
    {
        int index = list.FindIndex(type.IsInstanceOfType);
        if (index < 0) return null;
        Component found = list[index];
        list.RemoveAt(index);
        return found;
    }

    /// <summary>The last component takes the place of the removed one.</summary>
    public static T? PopComponent<T>(List<Component> list) where T : class
    {
        int index = list.FindIndex(static component => component is T);
        if (index < 0) return null;
        var found = list[index] as T;
        // Popping B from [A, B, C, D] leaves [A, D, C]. Callers must not rely on the order or on
        // indexes they noted before.
        list[index] = list[^1];
        list.RemoveAt(list.Count - 1);
        return found;
    }

    /// <summary>
    /// Goes through the overload with a Type and so keeps the order, unlike the generic
    /// PopComponent.
    /// </summary>
    public static T? PopComponentFromList<T>(List<Component> list) where T : Component => PopComponent(list, typeof(T)) as T;

    public static void ParentTo<T>(IReadOnlyList<T?>? children, Transform? parent) where T : Component
    {
        foreach (T? child in children ?? [])
        {
            if (child != null) child.transform.SetParent(parent);
        }
    }

    public static Component? RequireComponent(GameObject? gameObject, Type type) => RequireComponent(gameObject, type, out _);
    public static T? RequireComponent<T>(GameObject? gameObject) where T : Component => RequireComponent<T>(gameObject, out _);

    /// <summary>
    /// isNew is true only when nothing was found and a component had to be added; a null object
    /// gives null and false.
    /// </summary>
    public static Component? RequireComponent(GameObject? gameObject, Type type, out bool isNew)
    {
        isNew = false;
        if (gameObject == null) return null;
        if (gameObject.TryGetComponent(type, out Component? found)) return found;
        isNew = true;
        return gameObject.AddComponent(type);
    }

    public static T? RequireComponent<T>(GameObject? gameObject, out bool isNew) where T : Component
    {
        isNew = false;
        if (gameObject == null) return null;
        if (gameObject.TryGetComponent(out T? found)) return found;
        isNew = true;
        return gameObject.AddComponent<T>();
    }

    /// <summary>Looks in a list that was read before, in place of the object.</summary>
    public static T? RequireComponent<T>(GameObject? gameObject, List<Component>? list, bool popIfFound) where T : Component
    {
        if (list == null) return RequireComponent<T>(gameObject);
        T? found = popIfFound ? PopComponent<T>(list) : FindComponent<T>(list);
        // The object is not asked again, so the list must be up to date: a component that it lacks
        // is added anew. The added one is not put into the list.
        return found != null || gameObject == null ? found : gameObject.AddComponent<T>();
    }

    public struct TransformData
    {
        public Vector3 position;
        public Quaternion rotation;
        public Vector3 scale;
    }

    /// <summary>Position and rotation in the world, scale as the object has it.</summary>
    public static TransformData GetTransformData(Transform trans) => new() { position = trans.position, rotation = trans.rotation, scale = trans.localScale };

    public static Transform Reset(Transform trans)
    {
        trans.localScale = Vector3.one;
        trans.SetLocalPositionAndRotation(Vector3.zero, Quaternion.identity);
        return trans;
    }

    public static GameObject ResetTransform(GameObject gameObject)
    {
        Reset(gameObject.transform);
        return gameObject;
    }

    public static void CopyTransform(Transform from, Transform to)
    {
        // Must come first: the local values below are relative to the parent, and SetParent
        // recalculates them to keep the place in the world.
        to.SetParent(from.parent);
        to.SetLocalPositionAndRotation(from.localPosition, from.localRotation);
        to.localScale = from.localScale;
    }

    public static void CopyTransformSRT(Transform from, Transform to)
    {
        // The parent stays as it is. Position and rotation are world values but the scale is
        // local, so both look equally large only when their parents scale alike.
        to.SetPositionAndRotation(from.position, from.rotation);
        to.localScale = from.localScale;
    }

    /// <summary>The scale in x that all parents give together; flat ones are passed over.</summary>
    public static float GetTransformScaleX(Transform trans)
    {
        float result = 1;
        for (Transform? at = trans; at != null; at = at.parent)
        {
            float world = at.lossyScale.x, local = at.localScale.x;
            // With a local scale of 2 under a parent of 3 the world scale is 6 and the result is 2
            // / 6, the reciprocal of the parent's 3. A world scale of zero or below sends the loop
            // on to the parent.
            if (world > float.Epsilon) return result * (local / world);
            if (local > float.Epsilon) result *= local;
        }
        return result;
    }

    public static Transform? ResetLossyScale(Transform? trans)
    {
        if (trans == null) return trans;
        Vector3 local = trans.localScale, world = trans.lossyScale;
        // Local 2 under a parent of 4 is 8 in the world; 2 / 8 = 0.25 brings that to 1. An axis
        // with a world scale of 0 is divided by 1 and keeps its value.
        trans.localScale = new Vector3(local.x / NotZero(world.x), local.y / NotZero(world.y), local.z / NotZero(world.z));
        return trans;
    }

    /// <summary>A new child stands at the world's origin.</summary>
    public static Transform RequireChildTransform(Transform parent, string childName)
    {
        Transform? found = parent.Find(childName);
        if (found != null) return found;
        Transform child = new GameObject(childName).transform;
        child.SetParent(parent);
        return child;
    }

    static float NotZero(float value) => value == 0 ? 1 : value;
}
