/*
 * Keeps a ring of timed world positions and draws it as a band turned towards the camera. Follow
 * drops expired points at the old end and records the object's position at the new one.
 * WriteGeometry then reads them oldest first and spreads each into two vertices. Enabling
 * registers the trail with ParticleWorld; disabling removes it and empties the ring.
 */
using System;

namespace Engine;

/// <summary>A band of world-space points left behind while the object moves.</summary>
public sealed class TrailRenderer : DynamicRenderer
{
    (Vector3 Place, float Born)[] _points = new (Vector3, float)[32];
    /// <summary>
    /// Point i lies in slot (_first + i) % length: with 32 slots and _first at 30, point 3 is in
    /// slot 1.
    /// </summary>
    int _first, _count;

    /// <summary>How long each point stays, in seconds; endless ones too.</summary>
    public float time { get; set => field = float.IsNaN(value) ? field : value; } = 5;
    public float startWidth { get; set => field = value.Or(field); } = 1;
    public float endWidth { get; set => field = value.Or(field); } = 1;
    public Color color { get; set => field = value.Or(field); } = Color.white;
    public Color endColor { get; set => field = value.Or(field); } = new(1, 1, 1, 0);
    public float minVertexDistance { get; set => field = value.Or(field); } = 0.1f;
    /// <summary>Destroys the object once the trail has gone.</summary>
    public bool autodestruct { get; set; }

    public int positionCount => _count;

    private protected override Bounds OwnBounds => WorldBox.Transformed(transform.worldToLocalMatrix);

    Bounds WorldBox
    {
        get
        {
            var box = new Bounds(transform.position, Vector3.zero);
            for (int i = 0; i < _count; i++) box.Encapsulate(Point(i).Place);
            box.Expand(Math.Max(startWidth, endWidth) * 2);
            return box;
        }
    }

    /// <summary>The points lie in the world whatever the object's pose is.</summary>
    private protected override void FindPlace(out Matrix4x4 matrix, out Bounds world)
    {
        // The base takes OwnBounds to local space and back, which can enlarge the box of a rotated
        // object, so the world box replaces it unless a local one was set.
        base.FindPlace(out matrix, out world);
        if (!HasLocalBounds) world = WorldBox;
    }

    public void Clear() => _count = 0;

    internal override void EngineEnable()
    {
        base.EngineEnable();
        ParticleWorld.Add(this);
    }

    internal override void EngineDisable()
    {
        base.EngineDisable();
        ParticleWorld.Remove(this);
        // Without this, enabling again elsewhere would draw a band across the gap.
        Clear();
    }

    internal void Follow()
    {
        // Read before points expire, so that autodestruct needs a trail that shrank from two or
        // more points. A fresh trail with its single first point does not destroy its object.
        bool hadPoints = _count > 1;
        while (_count > 0 && Time.time - Point(0).Born > time)
        {
            _first = (_first + 1) % _points.Length;
            _count--;
        }
        Vector3 now = transform.position;
        // Distance counts from the last recorded point, so small steps add up: at 0.1, steps of
        // 0.04 record a point on the third.
        if (_count == 0 || (now - Point(_count - 1).Place).magnitude >= minVertexDistance) Add(now);
        if (autodestruct && hadPoints && _count <= 1) Destroy(gameObject);
    }

    protected internal override void WriteGeometry(Camera camera, GeometryWriter writer)
    {
        if (_count < 2) return;
        writer.Begin(sharedMaterial);
        writer.AddMesh(_count * 2, (_count - 1) * 6, out var vertices, out var indices);
        var eye = new EyePoint(camera);
        for (int i = 0; i < _count; i++)
        {
            // 0 at the object, 1 at the far end.
            float share = Math.Clamp((Time.time - Point(i).Born) / Math.Max(time, 1e-5f), 0, 1);
            // The newest pair sits at the object itself, which keeps the band attached between
            // recorded points.
            Vector3 place = i == _count - 1 ? transform.position : Point(i).Place;
            Vector3 way = Point(Math.Min(i + 1, _count - 1)).Place - Point(Math.Max(i - 1, 0)).Place;
            Vector3 toEye = eye.From(place);
            Vector3 side = Vector3.Cross(way, toEye).normalized * ((startWidth + (endWidth - startWidth) * share) / 2);
            var vertex = new GeometryVertex { normal = toEye.normalized, color = Color.Lerp(color, endColor, share) };
            (vertex.position, vertex.uv) = (place - side, new Vector2(share, 0));
            vertices[i * 2] = vertex;
            (vertex.position, vertex.uv) = (place + side, new Vector2(share, 1));
            vertices[i * 2 + 1] = vertex;
        }
        for (int i = 0, v = 0; i < indices.Length; i += 6, v += 2)
        {
            (indices[i], indices[i + 1], indices[i + 2]) = (v, v + 1, v + 3);
            (indices[i + 3], indices[i + 4], indices[i + 5]) = (v, v + 3, v + 2);
        }
    }

    void Add(Vector3 place)
    {
        if (_count == _points.Length)
        {
            var larger = new (Vector3, float)[_count * 2];
            // Copying in age order unrolls the ring; a plain resize would break it, since the wrap
            // depends on the length.
            for (int i = 0; i < _count; i++) larger[i] = Point(i);
            (_points, _first) = (larger, 0);
        }
        _points[(_first + _count++) % _points.Length] = (place, Time.time);
    }

    (Vector3 Place, float Born) Point(int index) => _points[(_first + index) % _points.Length];
}
