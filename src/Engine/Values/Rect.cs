/*
 * Stores position and size as floats; a negative size is kept.
 */
namespace Engine;

public partial struct Rect
{
    public float x, y, width, height;

    public Rect(float x, float y, float width, float height) => (this.x, this.y, this.width, this.height) = (x, y, width, height);
}
