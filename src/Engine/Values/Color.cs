/*
 * Stores four float channels as given, without clamping them to 0..1.
 */
namespace Engine;

public partial struct Color
{
    public float r, g, b, a;

    public Color(float r, float g, float b, float a) => (this.r, this.g, this.b, this.a) = (r, g, b, a);
}
