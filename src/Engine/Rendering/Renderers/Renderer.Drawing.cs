using System;

namespace Engine;

public abstract partial class Renderer
{
    static Renderer[] s_active = new Renderer[256];
    static int s_count;

    int _index = -1;
    int _lastSeen = -2;

    /// <summary>All renderers that take part, in no order.</summary>
    internal static ReadOnlySpan<Renderer> Active => s_active.AsSpan(0, s_count);

    internal override void EngineEnable()
    {
        if (_index >= 0) return;
        if (s_count == s_active.Length) Array.Resize(ref s_active, s_count * 2);
        s_active[_index = s_count++] = this;
    }

    internal override void EngineDisable()
    {
        if (_index < 0) return;
        var last = s_active[--s_count];
        s_active[last._index = _index] = last;
        s_active[s_count] = null!;
        _index = -1;
    }

    /// <summary>Where the renderer is now, and the box that decides whether it is seen.</summary>
    internal void GetPlace(out Matrix4x4 matrix, out Bounds world)
    {
        FindPlace(out matrix, out world);
        if (_bounds is { } set) world = set;
    }

    private protected virtual void FindPlace(out Matrix4x4 matrix, out Bounds world)
    {
        matrix = transform.localToWorldMatrix;
        world = Place(matrix, localBounds);
    }

    /// <summary>Some are meant for one camera only, or for none.</summary>
    internal virtual bool IsSeenBy(Camera camera) => true;

    internal void MarkSeen() => _lastSeen = Time.frameCount;

    /// <summary>Adds what is to be drawn of a renderer that is in view.</summary>
    internal abstract void Collect(Picture picture, in VisibleRenderer place);
}
