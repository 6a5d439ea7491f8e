/*
 * Turns the mesh into a vertex input the device can draw from. RequireInput sends pending changes,
 * then looks for an input already made with the same extra mesh and otherwise makes one. The
 * inputs refer to the buffers of the current layout, so SetLayout calls ReleaseInputs when it
 * replaces them.
 */
using System;
using System.Collections.Generic;

namespace Engine;

public sealed partial class Mesh
{
    /// <summary>Vertex inputs by the mesh whose attributes stand in for this one's; null for its own.</summary>
    readonly List<(Mesh? Extra, DeviceMemory Input)> _inputs = [];
    /// <summary>
    /// Empty until Upload fills it, and again after ReleaseInputs.
    /// </summary>
    VertexElement[] _elements = [];

    /// <summary>The device's vertex input with all changes so far; 0 when there is nothing to draw.</summary>
    internal int RequireInput(Mesh? extra)
    {
        if (IsDestroyed || vertexCount == 0) return 0;
        if (isReadable) Upload();
        // Attributes are matched vertex by vertex, so an extra mesh with another vertex count is
        // passed over.
        if (extra == null || extra.vertexCount != vertexCount) extra = null;
        else if (extra.isReadable) extra.Upload();
        foreach (var entry in _inputs)
            if (ReferenceEquals(entry.Extra, extra)) return entry.Input.Id;

        // Upload has to run first, as it fills the elements that Combine reads.
        var input = new DeviceMemory(DeviceObject.VertexInput, Graphics.Device.CreateVertexInput(Combine(extra), _indices.DeviceId));
        _inputs.Add((extra, input));
        return input.Id;
    }

    VertexElement[] Combine(Mesh? extra) =>
        extra == null ? _elements : [.. Array.FindAll(_elements, element => !extra.Has(element.Attribute)), .. extra._elements];

    void Upload()
    {
        _indices.Upload(_dynamic);
        foreach (var stream in _streams) stream.Buffer.Upload(_dynamic);
        // ReleaseInputs empties the elements, so the lengths differ after a new layout and the
        // list is built again.
        if (_elements.Length == _layout.Length) return;
        _elements = new VertexElement[_layout.Length];
        for (int i = 0; i < _elements.Length; i++)
        {
            var (attribute, stream) = (_layout[i], _streams[_layout[i].Stream]);
            _elements[i] = new VertexElement(attribute.Attribute, attribute.Format, attribute.Dimension, stream.Buffer.DeviceId, stream.Stride, _offsets[i]);
        }
    }

    void ReleaseInputs()
    {
        foreach (var entry in _inputs) entry.Input.Dispose();
        _inputs.Clear();
        _elements = [];
    }
}
