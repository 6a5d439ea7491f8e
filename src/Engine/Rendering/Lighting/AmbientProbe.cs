using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Light from all directions as 9 coefficients for each of red, green and blue; number = channel x 9 + k.</summary>
[InlineArray(27)]
public struct AmbientProbe
{
    float _first;

    public float this[int channel, int k]
    {
        get => this[channel * 9 + k];
        set => this[channel * 9 + k] = value;
    }
}
