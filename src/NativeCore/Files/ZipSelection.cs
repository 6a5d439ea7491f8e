using System;
using System.Collections.Generic;
using System.IO;
using Engine;

namespace NativeCore;

/// <summary>Which entries of an archive are wanted, and where they go.</summary>
readonly unsafe struct ZipSelection(UnzipArgs* args)
{
    readonly List<string> _sources = ReadList(args->Sources), _excluded = ReadList(args->Excluded);
    readonly bool _belowSource = args->BelowSource != 0;

    internal List<(ZipEntry Entry, string Path)> Choose(ZipPackage archive)
    {
        var chosen = new List<(ZipEntry, string)>();
        foreach (ZipEntry entry in archive.Entries)
        {
            if (!entry.IsFolder && FindPath(entry.Name) is { } path) chosen.Add((entry, path));
        }
        return chosen;
    }

    string? FindPath(string name)
    {
        foreach (string folder in _excluded)
        {
            if (LiesIn(name, folder)) return null;
        }
        if (_sources.Count == 0) return name;
        foreach (string folder in _sources)
        {
            if (LiesIn(name, folder)) return _belowSource && name.Length > folder.Length ? name[(folder.Length + 1)..] : name;
        }
        return null;
    }

    /// <summary>Whether the entry is what the name says, or lies in the folder of that name.</summary>
    static bool LiesIn(string name, string folder) =>
        name.StartsWith(folder, StringComparison.Ordinal) && (name.Length == folder.Length || name[folder.Length] == '/');

    static List<string> ReadList(byte* list)
    {
        var names = new List<string>();
        for (; list != null && *list != 0; list += NativeText.Bytes(list).Length + 1) names.Add(NativeText.Read(list).TrimEnd('/'));
        return names;
    }

    /// <summary>Names come from the archive: one that leads out of the folder is refused.</summary>
    /// <exception cref="InvalidDataException"/>
    internal static string PlaceIn(string folder, string name)
    {
        string root = Path.GetFullPath(folder), path = Path.GetFullPath(name, root);
        string inside = root.EndsWith('/') ? root : root + "/";
        return path.StartsWith(inside, StringComparison.Ordinal) ? path : throw new InvalidDataException($"zip entry '{name}' leads out of its folder");
    }
}
