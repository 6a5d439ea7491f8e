using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>The block "Lights" of all shaders: a direction with w 0, then points with w 1.</summary>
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

    /// <summary>The place of the directional light comes first; without one it is dark.</summary>
    internal LightBlock(Light? directional)
    {
        for (int i = 0; i < Most; i++) (Positions[i], Ranges[i]) = (new Vector4(0, 1, 0, i == 0 ? 0 : 1), Vector4.one);
        Count = 1;
        if (directional is null) return;
        Positions[0] = directional.transform.forward * -1;
        Colors[0] = ColorOf(directional);
    }

    internal readonly RendererFeatures Feature => Count switch
    {
        1 => RendererFeatures.None,
        2 => RendererFeatures.TwoLights,
        3 => RendererFeatures.ThreeLights,
        _ => RendererFeatures.FiveLights,
    };

    internal void AddPoint(Light light)
    {
        Vector3 place = light.transform.position;
        Positions[Count] = new Vector4(place.x, place.y, place.z, 1);
        Colors[Count] = ColorOf(light);
        Ranges[Count++] = new Vector4(light.range, 0, 0, 0);
    }

    static Vector4 ColorOf(Light light) => light.color * light.intensity;
}
