using System.Collections.Generic;

namespace Engine;

/// <summary>The objects that are being written, outermost first.</summary>
sealed class WriteContext
{
    readonly List<object> _path = [];

    /// <summary>False when the object is being written already, further out.</summary>
    internal bool Enter(object value)
    {
        foreach (object outer in _path)
        {
            if (ReferenceEquals(outer, value)) return false;
        }
        _path.Add(value);
        return true;
    }

    internal void Leave() => _path.RemoveAt(_path.Count - 1);
}
