using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

partial class EngineUtils
{
    public static Component? FindComponent(List<Component> list, Type type) => list.Find(type.IsInstanceOfType);
    public static T? FindComponent<T>(List<Component> list) where T : class => list.Find(static component => component is T) as T;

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
        list[index] = list[^1];
        list.RemoveAt(list.Count - 1);
        return found;
    }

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
        return found != null || gameObject == null ? found : gameObject.AddComponent<T>();
    }
}
