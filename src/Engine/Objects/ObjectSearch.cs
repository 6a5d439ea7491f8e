/*
 * Searches the loaded scenes by path or by tag, walking each tree from its roots, a parent before
 * its children. Both walks skip an inactive object with all that is below it. Scenes are tried in
 * their loaded order, and a search for one object ends at the first match.
 */
using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Finds active objects in all loaded scenes.</summary>
static class ObjectSearch
{
    internal static GameObject? ByPath(string path)
    {
        if (string.IsNullOrEmpty(path)) return null;
        // With a leading slash the first step must be a root: "/A/B" wants a root A, "A/B" takes
        // an A at any depth. B is a direct child of A either way.
        bool fromRoot = path[0] == '/';
        ReadOnlySpan<char> steps = path.AsSpan(fromRoot ? 1 : 0);
        int slash = steps.IndexOf('/');
        ReadOnlySpan<char> first = slash < 0 ? steps : steps[..slash], rest = slash < 0 ? [] : steps[(slash + 1)..];
        foreach (SceneData scene in SceneData.Loaded)
        {
            if (ByPath(scene.RootSpan, first, rest, deep: !fromRoot) is { } found) return found;
        }
        return null;
    }

    internal static GameObject? ByTag(string tag)
    {
        foreach (SceneData scene in SceneData.Loaded)
        {
            if (ByTag(scene.RootSpan, tag, null) is { } found) return found;
        }
        return null;
    }

    internal static GameObject[] AllByTag(string tag)
    {
        List<GameObject> found = Scratch<GameObject>.Rent();
        foreach (SceneData scene in SceneData.Loaded) ByTag(scene.RootSpan, tag, found);
        return Scratch<GameObject>.ToArray(found);
    }

    static GameObject? ByPath(ReadOnlySpan<Transform> among, ReadOnlySpan<char> first, ReadOnlySpan<char> rest, bool deep)
    {
        foreach (Transform at in among)
        {
            GameObject candidate = at.gameObject;
            if (!candidate.activeInHierarchy) continue;
            // A matching name is not enough: when the rest leads nowhere from here, the search
            // goes on. An empty rest gives the object itself.
            if (first.SequenceEqual(candidate.name) && at.Find(rest, activeOnly: true) is { } end) return end.gameObject;
            if (deep && ByPath(at.Children, first, rest, deep) is { } below) return below;
        }
        return null;
    }

    /// <summary>Returns the first match, or gathers all of them when there is a list for them.</summary>
    static GameObject? ByTag(ReadOnlySpan<Transform> among, string tag, List<GameObject>? all)
    {
        foreach (Transform at in among)
        {
            GameObject candidate = at.gameObject;
            if (!candidate.activeInHierarchy) continue;
            if (candidate.CompareTag(tag))
            {
                if (all == null) return candidate;
                all.Add(candidate);
            }
            // While gathering, this stays null, so the walk covers the whole tree.
            if (ByTag(at.Children, tag, all) is { } below) return below;
        }
        return null;
    }
}
