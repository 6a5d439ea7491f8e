using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Which parts of a model a layer moves: those named and all below them.</summary>
public sealed class AvatarMask : EngineObject
{
    readonly List<string> _paths = [];

    public void AddPath(string path) => _paths.Add(path);

    internal bool Includes(string path)
    {
        foreach (string known in _paths)
        {
            bool isWhole = path.Length == known.Length || known.Length == 0;
            if (path.StartsWith(known, StringComparison.Ordinal) && (isWhole || path[known.Length] == '/')) return true;
        }
        return false;
    }
}
