using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// What a mask and those around it leave: the room between the edges of their rectangles, straight up and down from them. All of it happens in the
/// world, so that no pose needs an inverse: things that are scaled to nothing along one axis have none.
/// </summary>
sealed class MaskCut
{
    /// <summary>Lets nothing through.</summary>
    static readonly Vector4 s_nowhere = new(0, 0, 0, -1);

    /// <summary>Planes that look inwards.</summary>
    readonly List<Vector4> _edges = [];
    GeometryVertex[] _shape = new GeometryVertex[12], _rest = new GeometryVertex[12];

    /// <param name="mask">The innermost one; null leaves everything.</param>
    internal void Take(RectMask? mask)
    {
        _edges.Clear();
        for (; mask is not null; mask = mask.Outer) AddEdges(mask);
        // Each edge can add one corner to a quad.
        int most = 4 + _edges.Count;
        if (_shape.Length < most) (_shape, _rest) = (new GeometryVertex[most], new GeometryVertex[most]);
    }

    internal bool Contains(Vector3 point)
    {
        foreach (ref readonly Vector4 edge in CollectionsMarshal.AsSpan(_edges))
        {
            if (Over(edge, point) < 0) return false;
        }
        return true;
    }

    /// <summary>Writes what is left of a graphic's quads.</summary>
    internal void Write(ReadOnlySpan<GeometryVertex> quads, in Matrix4x4 pose, Vector3 normal, GeometryWriter writer)
    {
        for (; quads.Length > 0; quads = quads[4..])
        {
            quads[..4].CopyTo(_shape);
            CanvasRenderer.MoveIntoWorld(_shape.AsSpan(0, 4), pose, normal);
            int count = 4;
            foreach (ref readonly Vector4 edge in CollectionsMarshal.AsSpan(_edges)) count = Cut(count, edge);
            // A fan of quads around the first corner; an odd corner is taken twice.
            for (int corner = 1; corner + 1 < count; corner += 2)
            {
                Span<GeometryVertex> target = writer.AddQuads(1);
                (target[0], target[1], target[2], target[3]) = (_shape[0], _shape[corner], _shape[corner + 1], _shape[Math.Min(corner + 2, count - 1)]);
            }
        }
    }

    void AddEdges(RectMask mask)
    {
        Rect own = ((RectTransform)mask.transform).rect;
        Matrix4x4 pose = mask.transform.localToWorldMatrix;
        ReadOnlySpan<Vector3> corners =
        [
            pose.MultiplyPoint3x4(new Vector3(own.xMin, own.yMin, 0)), pose.MultiplyPoint3x4(new Vector3(own.xMin, own.yMax, 0)),
            pose.MultiplyPoint3x4(new Vector3(own.xMax, own.yMax, 0)), pose.MultiplyPoint3x4(new Vector3(own.xMax, own.yMin, 0)),
        ];
        Vector3 up = Vector3.Cross((corners[1] - corners[0]).normalized, (corners[3] - corners[0]).normalized).normalized;
        if (own.width <= 0 || own.height <= 0 || up == Vector3.zero)
        {
            _edges.Add(s_nowhere);
            return;
        }
        for (int i = 0; i < 4; i++)
        {
            Vector3 inwards = Vector3.Cross(up, (corners[(i + 1) % 4] - corners[i]).normalized).normalized;
            _edges.Add(new Vector4(inwards.x, inwards.y, inwards.z, -Vector3.Dot(inwards, corners[i])));
        }
    }

    /// <summary>Takes away what lies outside of one edge; returns how many corners are left.</summary>
    int Cut(int count, in Vector4 edge)
    {
        int left = 0;
        for (int i = 0; i < count; i++)
        {
            ref readonly GeometryVertex here = ref _shape[i], next = ref _shape[(i + 1) % count];
            float over = Over(edge, here.position), nextOver = Over(edge, next.position);
            if (over >= 0) _rest[left++] = here;
            if (over >= 0 != nextOver >= 0) _rest[left++] = Between(here, next, over / (over - nextOver));
        }
        (_shape, _rest) = (_rest, _shape);
        return left;
    }

    static GeometryVertex Between(in GeometryVertex a, in GeometryVertex b, float share) => a with
    {
        position = a.position + (b.position - a.position) * share, uv = a.uv + (b.uv - a.uv) * share,
    };

    static float Over(in Vector4 edge, Vector3 point) => edge.x * point.x + edge.y * point.y + edge.z * point.z + edge.w;
}
