using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>A global shader value; numbers, vectors and matrices are floats of any length.</summary>
sealed class GlobalValue
{
    internal float[] Floats = [];
    internal Texture? Texture;
}

/// <summary>Values that shaders see in the uniforms they declare themselves.</summary>
static class GlobalValues
{
    static readonly Dictionary<int, GlobalValue> s_values = [];

    /// <summary>Grows with each change, so that a program knows whether its copies are still right.</summary>
    internal static int Version { get; private set; } = 1;

    internal static GlobalValue? Find(int id) => s_values.GetValueOrDefault(id);

    internal static void SetTexture(int id, Texture? texture)
    {
        if (id < 1) return;
        var value = Require(id);
        if (ReferenceEquals(value.Texture, texture)) return;
        value.Texture = texture;
        Version++;
    }

    /// <param name="fixedLength">Keep the length of the first write: what is longer is cut, what is shorter leaves the rest.</param>
    internal static void Set(int id, ReadOnlySpan<float> floats, bool fixedLength = false)
    {
        if (id < 1) return;
        var value = Require(id);
        if (value.Floats.Length == 0 || (!fixedLength && value.Floats.Length != floats.Length)) value.Floats = floats.ToArray();
        else
        {
            if (floats.Length > value.Floats.Length) floats = floats[..value.Floats.Length];
            if (floats.SequenceEqual(value.Floats.AsSpan(0, floats.Length))) return;
            floats.CopyTo(value.Floats);
        }
        Version++;
    }

    static GlobalValue Require(int id)
    {
        if (!s_values.TryGetValue(id, out var value)) s_values[id] = value = new GlobalValue();
        return value;
    }
}
