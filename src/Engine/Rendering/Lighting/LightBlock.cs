using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The block "Lights" of all shaders: directions have w 0 and come first, points have w 1.</summary>
[StructLayout(LayoutKind.Sequential)]
struct LightBlock
{
    internal const int Most = 5;

    internal Vectors Positions, Colors, Ranges;
    internal int Count;
    /// <summary>Blocks end at a multiple of 16 bytes.</summary>
    readonly int _pad0, _pad1, _pad2;

    [InlineArray(Most)]
    internal struct Vectors
    {
        Vector4 _first;
    }

    internal void Add(Light light)
    {
        bool directional = light.type == LightType.Directional;
        Vector3 place = directional ? light.transform.forward * -1 : light.transform.position;
        Positions[Count] = new Vector4(place.x, place.y, place.z, directional ? 0 : 1);
        Color color = light.color;
        Colors[Count] = new Vector4(color.r, color.g, color.b, color.a) * light.intensity;
        Ranges[Count++] = new Vector4(light.range, 0, 0, 0);
    }
}
