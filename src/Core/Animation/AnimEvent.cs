using System;

namespace DarAdiva;

/// <summary>A moment of an animation that waits to take effect.</summary>
public sealed class AnimEvent(int guid) : IDisposable
{
    /// <summary>Another one for each use; 0 while the record lies in the pool.</summary>
    public int guid = guid;
    public AnimEventId id;
    public int intValue;
    public float floatValue;
    public string stringValue = "";

    public void Reset() => (guid, id, intValue, floatValue, stringValue) = (0, AnimEventId.Undefine, 0, 0, "");

    public void Dispose() => Reset();
}
