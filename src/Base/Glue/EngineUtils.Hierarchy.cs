/*
 * Walks the object tree to find parents, build paths, count levels, and detach or destroy
 * children. The upward walks follow parent until it is null, so their cost grows with the depth.
 * DestroyObject chooses how to destroy by whether the game runs, and its overload by reference
 * also clears the caller's variable.
 */
using System;
using Engine;

namespace Morvek.Base;

partial class EngineUtils
{
    /// <summary>
    /// The search begins with current itself; null means that targetParent was not met on the way
    /// up.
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
        // For Hand below Arm below Root, with from at Root, this collects Hand and Arm, which
        // reversed give "Arm/Hand". When trans is from, the path is empty.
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
        // A direct child gives 0 and its child 1. The object itself gives -1, as the walk begins
        // at its parent.
        int depth = 0;
        for (Transform? at = trans.parent; at != null; at = at.parent, depth++)
        {
            if (at == from) return depth;
        }
        return -1;
    }

    public static int DetachAllChildren(Transform? t)
    {
        // Runs from the last child, since each detached one leaves the list and would shift those
        // behind it. A null t starts i at -1, so the loop does not run.
        for (int i = (t != null ? t.childCount : 0) - 1; i >= 0; i--) t!.GetChild(i).SetParent(null);
        return 0;
    }

    public static int DestroyAllChildren(Transform t)
    {
        for (int i = t.childCount - 1; i >= 0; i--) EngineObject.DestroyImmediate(t.GetChild(i).gameObject);
        return 0;
    }

    public static void SetGameObjectActive(Transform? tran, bool isActive)
    {
        if (tran != null) tran.gameObject.SetActive(isActive);
    }

    public static string GetActiveSceneName() => SceneManager.GetActiveScene().name;

    public static string RelateToAssetsPath(string path) => path.StartsWith(Application.dataPath, StringComparison.Ordinal) ? "Assets" + path[Application.dataPath.Length..] : path;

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
        obj = null;
    }
}
