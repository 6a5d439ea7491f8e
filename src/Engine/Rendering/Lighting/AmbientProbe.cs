using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// Light from all directions as spherical harmonics: 9 coefficients for each of red, green and blue; number = channel x 9 + k. From (x, y, z) comes
/// c0 + c1 y + c2 z + c3 x + c4 xy + c5 yz + c6 (3zz - 1) + c7 xz + c8 (xx - yy).
/// </summary>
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
