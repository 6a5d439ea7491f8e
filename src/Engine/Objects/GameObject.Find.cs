using System;
using System.Collections.Generic;

namespace Engine;

public sealed partial class GameObject
{
    /// <summary>
    /// The first active object of that name in any loaded scene. Steps after a slash are direct children;
    /// a path that begins with a slash starts at a root.
    /// </summary>
    public static GameObject? Find(string path)
    {
        if (string.IsNullOrEmpty(path)) return null;
        bool fromRoot = path[0] == '/';
        ReadOnlySpan<char> steps = path.AsSpan(fromRoot ? 1 : 0);
        int slash = steps.IndexOf('/');
        ReadOnlySpan<char> first = slash < 0 ? steps : steps[..slash], rest = slash < 0 ? [] : steps[(slash + 1)..];
        foreach (SceneData scene in SceneData.Loaded)
        {
            if (Find(scene.RootSpan, first, rest, deep: !fromRoot) is { } found) return found;
        }
        return null;
    }

    public static GameObject? FindWithTag(string tag)
    {
        foreach (SceneData scene in SceneData.Loaded)
        {
            if (FindWithTag(scene.RootSpan, tag, null) is { } found) return found;
        }
        return null;
    }

    public static GameObject[] FindGameObjectsWithTag(string tag)
    {
        List<GameObject> found = Scratch<GameObject>.Rent();
        foreach (SceneData scene in SceneData.Loaded) FindWithTag(scene.RootSpan, tag, found);
        return ToArray(found);
    }

    static GameObject? Find(ReadOnlySpan<Transform> among, ReadOnlySpan<char> first, ReadOnlySpan<char> rest, bool deep)
    {
        foreach (Transform at in among)
        {
            GameObject candidate = at.gameObject;
            if (!candidate._isActive) continue;
            if (first.SequenceEqual(candidate.name) && at.Find(rest, activeOnly: true) is { } end) return end.gameObject;
            if (deep && Find(at.Children, first, rest, deep) is { } below) return below;
        }
        return null;
    }

    /// <summary>Returns the first match, or gathers all of them when there is a list for them.</summary>
    static GameObject? FindWithTag(ReadOnlySpan<Transform> among, string tag, List<GameObject>? all)
    {
        foreach (Transform at in among)
        {
            GameObject candidate = at.gameObject;
            if (!candidate._isActive) continue;
            if (candidate.CompareTag(tag))
            {
                if (all == null) return candidate;
                all.Add(candidate);
            }
            if (FindWithTag(at.Children, tag, all) is { } below) return below;
        }
        return null;
    }
}
