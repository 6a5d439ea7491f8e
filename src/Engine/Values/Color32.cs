/*
 * Stores four channels of one byte each, so 0 to 255.
 */
namespace Engine;

public partial struct Color32
{
    public byte r, g, b, a;

    public Color32(byte r, byte g, byte b, byte a) => (this.r, this.g, this.b, this.a) = (r, g, b, a);
}
