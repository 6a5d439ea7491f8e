/*
 * Searches the object tree downwards and upwards for components and names, and holds helpers for
 * paths, depths and the removal of children. Downward searches come in two forms: plain recursion,
 * which takes children first to last, and WalkHierarchy, which keeps waiting objects on one shared
 * stack and takes children last to first. SearchHierarchy uses the second form and
 * FindChildWithName the first, so they may pick different objects when several match. The stack
 * has no lock, so walks must stay on one thread.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

partial class EngineUtils
{
    /// <summary>
    /// Shared by nested walks: each owns only the entries from its own start upwards and must leave
    /// those below alone.
    /// </summary>
    static readonly List<Transform> _SearchStack = [];

    /// <summary>Leaves out the components of objects for which the filter is true; those below them are still looked at.</summary>
    public static List<Component> GetComponentsInChildren(GameObject gameObject, Type type, Func<Transform, bool>? filter) =>
        Collect(gameObject.transform, filter, new List<Component>(), (part, result) => result.AddRange(part.GetComponents(type)));

    /// <summary>
    /// A null filter leaves nothing out. An object's components come before those of its children.
    /// </summary>
    public static List<T> GetComponentsInChildren<T>(GameObject gameObject, Func<Transform, bool>? filter) where T : class =>
        Collect(gameObject.transform, filter, new List<T>(), static (part, result) => result.AddRange(part.GetComponents<T>()));

    /// <param name="depth">How many levels below the object count; below 0 all do.</param>
    public static T[] GetComponentsInChildren<T>(Transform trans, int depth) where T : class
    {
        var result = new List<T>();
        // Depth 0 takes the object alone, 1 its children as well. From -1 the count goes on to -2
        // and does not meet 0, so there is no limit.
        AddWithin(trans, depth, result);
        return [.. result];
    }

    public static T? GetComponentInChildren<T>(Transform? trans, int depth) where T : class
    {
        if (trans == null) return null;
        if (trans.TryGetComponent(out T? own)) return own;
        for (int i = 0; depth != 0 && i < trans.childCount; i++)
        {
            // The whole branch of one child is searched before the next child, so a deep match
            // under the first wins over a nearer one in the second.
            if (GetComponentInChildren<T>(trans.GetChild(i), depth - 1) is { } found) return found;
        }
        return null;
    }

    /// <summary>
    /// Nothing on this path tests whether an object is active, and a depth of -1 lifts the limit.
    /// </summary>
    public static T? GetComponentInChildren_IgnoreActiveStatus<T>(Transform? trans) where T : class => GetComponentInChildren<T>(trans, -1);

    public static T? GetComponentInParent<T>(Transform? current, bool includeSelef) where T : class
    {
        // Without includeSelef the search starts at the parent; a null current gives null either
        // way.
        for (Transform? at = includeSelef || current == null ? current : current.parent; at != null; at = at.parent)
        {
            if (at.TryGetComponent(out T? found)) return found;
        }
        return null;
    }

    /// <summary>The topmost object is left out.</summary>
    public static T? GetNearestComponentFromParents<T>(GameObject? gameObject) where T : class
    {
        // The loop ends at the object that has no parent, before asking it, so a gameObject that
        // is itself topmost gives null.
        for (Transform? at = gameObject != null ? gameObject.transform : null; at != null && at.parent != null; at = at.parent)
        {
            if (at.TryGetComponent(out T? found)) return found;
        }
        return null;
    }

    /// <summary>Nearest first; the topmost object is left out.</summary>
    public static List<T>? GetAllComponentsFromParents<T>(GameObject? gameObject) where T : class
    {
        // Null stands for a missing object only; an object without matches gives an empty list.
        if (gameObject == null) return null;
        var result = new List<T>();
        for (Transform? at = gameObject.transform; at != null && at.parent != null; at = at.parent) result.AddRange(at.GetComponents<T>());
        return result;
    }

    public static int FindComponentsInScene<T>(List<T>? list) where T : class
    {
        if (list == null) return 0;
        list.Clear();
        // Covers the active scene alone. The walker returns true for each object, so no branch is
        // skipped, and the list travels as the context because a static lambda cannot capture it.
        foreach (GameObject root in SceneManager.GetActiveScene().GetRootGameObjects()) WalkHierarchy(root.transform, static (part, result) =>
        {
            result.AddRange(part.GetComponents<T>());
            return true;
        }, list);
        return list.Count;
    }

    /// <summary>Goes below an object only when the walker says so. Walks may be nested.</summary>
    public static void WalkHierarchy(Transform current, Func<Transform, bool> walker) => WalkHierarchy(current, static (part, walker) => walker(part), walker);

    public static void WalkHierarchy<TCtx>(Transform current, Func<Transform, TCtx, bool> walker, TCtx ctx)
    {
        // A walk started while an outer one has 3 objects waiting gets a bottom of 3 and ends when
        // the count is back at 3.
        int bottom = _SearchStack.Count;
        _SearchStack.Add(current);
        try
        {
            while (_SearchStack.Count > bottom)
            {
                Transform next = _SearchStack[^1];
                _SearchStack.RemoveAt(_SearchStack.Count - 1);
                if (!walker(next, ctx)) continue;
                // The children are read after the walker ran, so those that it added or removed
                // are taken into account.
                for (int i = 0; i < next.childCount; i++) _SearchStack.Add(next.GetChild(i));
            }
        }
        finally
        {
            // Entries are left only when something threw. An outer walk that catches the exception
            // would otherwise go on with them as its own.
            if (_SearchStack.Count > bottom) _SearchStack.RemoveRange(bottom, _SearchStack.Count - bottom);
        }
    }

    public static Transform? SearchHierarchy(Transform current, string name, bool ignoreCase)
    {
        StringComparison comparison = ignoreCase ? StringComparison.CurrentCultureIgnoreCase : StringComparison.CurrentCulture;
        Transform? found = null;
        WalkHierarchy(current, part =>
        {
            // The start object can match too. Once found is set, the walker answers false for what
            // still waits, so the stack drains without going deeper.
            if (found == null && part != null && string.Equals(part.name, name, comparison)) found = part;
            return found == null && part != null;
        });
        return found;
    }

    /// <summary>What lies below a match is not looked at.</summary>
    public static void FindAllChildContainsString(Transform parent, string contains, List<Transform>? result, bool includeDeactive)
    {
        for (int i = 0; result != null && i < parent.childCount; i++)
        {
            Transform child = parent.GetChild(i);
            // Without includeDeactive an inactive object is no match and is entered like any
            // other, but what lies below it is inactive in the hierarchy too and cannot match.
            bool matches = child.name.Contains(contains, StringComparison.CurrentCultureIgnoreCase) && (includeDeactive || child.gameObject.activeInHierarchy);
            if (matches) result.Add(child);
            else FindAllChildContainsString(child, contains, result, includeDeactive);
        }
    }

    public static Transform? FindChildWithName(Transform parent, string name, bool isIgnoreCase) =>
        FindChild(parent, child => string.Equals(child, name, isIgnoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal));

    public static Transform? FindChildContainsName(Transform parent, string contains, bool isIgnoreCase) =>
        FindChild(parent, child => child.Contains(contains, isIgnoreCase ? StringComparison.CurrentCultureIgnoreCase : StringComparison.Ordinal));

    /// <summary>
    /// Tests what lies below parent, not parent itself, and goes through each child's branch before
    /// the next child. Null when nothing active matches.
    /// </summary>
    static Transform? FindChild(Transform parent, Predicate<string> matches)
    {
        for (int i = 0; i < parent.childCount; i++)
        {
            Transform child = parent.GetChild(i);
            if (child.gameObject.activeInHierarchy && matches(child.name)) return child;
            if (FindChild(child, matches) is { } below && below) return below;
        }
        return null;
    }

    static List<T> Collect<T>(Transform part, Func<Transform, bool>? filter, List<T> result, Action<Transform, List<T>> add)
    {
        // The filter decides about this object alone; the loop below goes on to its children
        // either way.
        if (filter == null || !filter(part)) add(part, result);
        for (int i = 0; i < part.childCount; i++) Collect(part.GetChild(i), filter, result, add);
        return result;
    }

    static void AddWithin<T>(Transform part, int depth, List<T> result) where T : class
    {
        result.AddRange(part.GetComponents<T>());
        for (int i = 0; depth != 0 && i < part.childCount; i++) AddWithin(part.GetChild(i), depth - 1, result);
    }

    /// <summary>
    /// current counts as well, so the result is current when it is targetParent.
    /// </summary>
    public static Transform? FindParent(Transform? current, Transform targetParent)
    {
        while (current != null && current != targetParent) current = current.parent;
        return current;
    }

    /// <summary>False for the object itself.</summary>
    public static bool CheckChild(Transform parent, Transform child) => child != null && child != parent && child.IsChildOf(parent);

    public static string GetHierarchyPath(Transform? trans) => GetHierarchyPathFrom(trans, null);

    /// <summary>The names below <paramref name="from"/>; the whole path when that is no parent.</summary>
    public static string GetHierarchyPathFrom(Transform? trans, Transform? from)
    {
        using var names = GlobalBuffer<string>.Get();
        // Gathers the names from the object upwards, hence the Reverse before they are joined.
        // from itself is not part of the path.
        for (; trans != null && trans != from; trans = trans.parent) names.Add(trans.name);
        names.Reverse();
        return string.Join('/', names);
    }

    public static int GetHierarchyDepth(Transform trans)
    {
        int depth = 0;
        for (Transform? at = trans.parent; at != null; at = at.parent) depth++;
        return depth;
    }

    /// <summary>How many objects lie between the two; -1 when <paramref name="from"/> is no parent.</summary>
    public static int GetHierarchyDepthFrom(Transform trans, Transform from)
    {
        int depth = 0;
        for (Transform? at = trans.parent; at != null; at = at.parent, depth++)
        {
            // depth is raised only after this test, so a direct child returns 0.
            if (at == from) return depth;
        }
        return -1;
    }

    public static int DetachAllChildren(Transform? t)
    {
        // Detaching shortens the list of children at once; counting down keeps the indexes still
        // to come valid.
        for (int i = (t != null ? t.childCount : 0) - 1; i >= 0; i--) t!.GetChild(i).SetParent(null);
        return 0;
    }

    public static int DestroyAllChildren(Transform t)
    {
        // DestroyImmediate takes the child out of the list during the loop, so this has to count
        // down too.
        for (int i = t.childCount - 1; i >= 0; i--) EngineObject.DestroyImmediate(t.GetChild(i).gameObject);
        return 0;
    }

    public static void SetGameObjectActive(Transform? tran, bool isActive)
    {
        if (tran != null) tran.gameObject.SetActive(isActive);
    }

    public static string GetActiveSceneName() => SceneManager.GetActiveScene().name;

    /// <summary>
    /// With a dataPath of "/game/Assets", "/game/Assets/a.png" becomes "Assets/a.png". A path that
    /// does not begin with it, compared by exact case, comes back unchanged.
    /// </summary>
    public static string RelateToAssetsPath(string path) =>
        path.StartsWith(Application.dataPath, StringComparison.Ordinal) ? "Assets" + path[Application.dataPath.Length..] : path;

    /// <summary>At the end of the frame while the game runs, else at once.</summary>
    public static void DestroyObject(EngineObject? obj)
    {
        if (obj == null) return;
        if (Application.isPlaying) EngineObject.Destroy(obj);
        else EngineObject.DestroyImmediate(obj);
    }

    public static void DestroyObject<T>(ref T? obj) where T : EngineObject
    {
        DestroyObject(obj);
        // Clears the caller's variable at once, even while the object lives on until the end of
        // the frame.
        obj = null;
    }
}
