using System.Collections.Generic;
using System.Text.Json;

namespace Engine;

/// <summary>How a text names what its objects refer to.</summary>
class WriteContext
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

    internal virtual void WriteReference(EngineObject? target, Utf8JsonWriter writer) => writer.WriteNullValue();
}
