using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Chooses the lights of each object in one picture, among those that light its layer: the main directional one and the
/// strongest points in reach.
/// </summary>
sealed class LightSelector
{
    const int MostPoints = LightBlock.Most - 1;

    static readonly List<Light> s_enabled = [];

    /// <summary>Directional ones, the main one first.</summary>
    readonly List<Light> _suns = [];
    readonly List<Light> _points = [];
    readonly List<LightBlock> _sets = [];
    readonly Dictionary<(int Sun, ulong Points), short> _known = [];
    readonly int[] _chosen = new int[MostPoints];
    readonly float[] _strengths = new float[MostPoints];
    /// <summary>There are so few lights, for all layers, that every object gets the same set.</summary>
    bool _oneForAll;

    internal static void Add(Light light) => s_enabled.Add(light);
    internal static void Remove(Light light) => s_enabled.Remove(light);

    internal ReadOnlySpan<LightBlock> Sets => CollectionsMarshal.AsSpan(_sets);

    /// <summary>Looks at all lights of the scene, at the start of a picture.</summary>
    internal void Begin()
    {
        _suns.Clear();
        _points.Clear();
        _sets.Clear();
        _known.Clear();
        _oneForAll = true;
        foreach (var light in s_enabled)
        {
            if (light.intensity <= 0) continue;
            if (light.cullingMask != -1) _oneForAll = false;
            if (light.type == LightType.Directional) AddSun(light);
            else if (light.type == LightType.Point && light.range > 0) _points.Add(light);
        }
        _oneForAll &= _points.Count <= MostPoints;
    }

    /// <summary>The number of the set of lights for an object; equal choices share one.</summary>
    internal short Choose(in Bounds bounds, int layer)
    {
        if (_oneForAll && _sets.Count > 0) return 0;
        int count = 0;
        for (int i = 0; i < _points.Count; i++)
        {
            var light = _points[i];
            float strength = _oneForAll ? 1 : StrengthAt(light, bounds);
            if (strength <= 0 || (light.cullingMask >> layer & 1) == 0) continue;
            Insert(i, strength, ref count);
        }
        Array.Sort(_chosen, 0, count);
        int sun = SunOf(layer);
        ulong points = 0;
        for (int i = 0; i < count; i++) points = points << 16 | (uint)(_chosen[i] + 1);
        if (_known.TryGetValue((sun, points), out short set)) return set;

        var block = new LightBlock(sun < 0 ? null : _suns[sun]);
        for (int i = 0; i < count; i++) block.AddPoint(_points[_chosen[i]]);
        _sets.Add(block);
        return _known[(sun, points)] = (short)(_sets.Count - 1);
    }

    /// <summary>The scene's sun comes first, then the brightest.</summary>
    void AddSun(Light light)
    {
        int place = _suns.Count;
        while (place > 0 && RankOf(light) > RankOf(_suns[place - 1])) place--;
        _suns.Insert(place, light);

        static float RankOf(Light light) => ReferenceEquals(light, RenderSettings.sun) ? float.PositiveInfinity : light.intensity;
    }

    /// <summary>-1 when no directional light reaches the layer.</summary>
    int SunOf(int layer)
    {
        for (int i = 0; i < _suns.Count; i++)
            if ((_suns[i].cullingMask >> layer & 1) != 0) return i;
        return -1;
    }

    /// <summary>Brightness at the object's nearest point, 0 out of reach.</summary>
    static float StrengthAt(Light light, in Bounds bounds)
    {
        Vector3 way = light.transform.position - bounds.center, size = bounds.extents;
        var gap = new Vector3(MathF.Max(0, MathF.Abs(way.x) - size.x), MathF.Max(0, MathF.Abs(way.y) - size.y), MathF.Max(0, MathF.Abs(way.z) - size.z));
        float share = 1 - gap.sqrMagnitude / (light.range * light.range);
        return share * light.intensity;
    }

    /// <summary>Keeps the strongest, in falling order.</summary>
    void Insert(int light, float strength, ref int count)
    {
        int at = count;
        while (at > 0 && _strengths[at - 1] < strength) at--;
        if (at == MostPoints) return;
        if (count < MostPoints) count++;
        for (int i = count - 1; i > at; i--) (_chosen[i], _strengths[i]) = (_chosen[i - 1], _strengths[i - 1]);
        (_chosen[at], _strengths[at]) = (light, strength);
    }
}
