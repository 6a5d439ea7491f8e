using System;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Finds the objects of one record by their names. Pictures share theirs: loaded again, the same parts mostly have the same names.</summary>
sealed class AssetObjectNames
{
    /// <summary>Longer arrays keep their order and are searched by hash.</summary>
    const int MostSorted = 31;
    const int MostCached = 128;

    static readonly DataCache<string, AssetObjectNames> s_objectNamesCache = new();

    readonly string[] _names;
    /// <summary>In the order of the hashes; null when the names are in order themselves.</summary>
    readonly (int hash, int index)[]? _hashes;

    AssetObjectNames(EngineObject[] objects, bool keepOrder)
    {
        _names = Array.ConvertAll(objects, static o => o != null ? o.name : "");
        if (keepOrder) Array.Sort(_hashes = [.. _names.Select(static (name, i) => (name.GetHashCode(), i))]);
        else Array.Sort(_names, objects, StringComparer.Ordinal);
    }

    /// <summary>Puts a short array into the order of its names.</summary>
    public static AssetObjectNames Of(EngineObject[] objects, string path, Type? type)
    {
        if (type != typeof(Sprite) || !Application.isPlaying) return new AssetObjectNames(objects, objects.Length > MostSorted);
        if (s_objectNamesCache.TryGetValue(path, out AssetObjectNames? known) && known.Fits(objects)) return known;
        var names = new AssetObjectNames(objects, true);
        s_objectNamesCache.Set(path, names);
        if (s_objectNamesCache.Count >= MostCached) s_objectNamesCache.Sweep();
        return names;
    }

    /// <summary>An update may have brought other parts.</summary>
    bool Fits(EngineObject[] objects)
    {
        if (_names.Length != objects.Length) return false;
        for (int i = 0; i < objects.Length; i++)
        {
            if (_names[i] != (objects[i] != null ? objects[i].name : "")) return false;
        }
        return true;
    }

    public string this[int index] => (uint)index < (uint)_names.Length ? _names[index] : "";

    /// <summary>The object of that name and type: a picture and its sprite may have the same name.</summary>
    public EngineObject? Find(EngineObject[] objects, string name, Type? type)
    {
        int hash = name.GetHashCode();
        for (int i = _hashes != null ? FirstOf(hash) : FirstOf(name); i < _names.Length; i++)
        {
            if (_hashes != null ? _hashes[i].hash != hash : _names[i] != name) return null;
            int index = _hashes?[i].index ?? i;
            EngineObject found = objects[index];
            if (_names[index] == name && found != null && (type == null || type.IsInstanceOfType(found))) return found;
        }
        return null;
    }

    int FirstOf(int hash)
    {
        int first = Array.BinarySearch(_hashes!, (hash, -1));
        return first < 0 ? ~first : first;
    }

    int FirstOf(string name)
    {
        int first = Array.BinarySearch(_names, name, StringComparer.Ordinal);
        if (first < 0) return _names.Length;
        while (first > 0 && _names[first - 1] == name) first--;
        return first;
    }
}
