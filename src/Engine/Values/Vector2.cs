/*
 * Stores two float coordinates exactly as given, with no checks.
 */
namespace Engine;

public partial struct Vector2
{
    public float x, y;

    public Vector2(float x, float y) => (this.x, this.y) = (x, y);
}
