/*
 * Stores two whole-number coordinates exactly as given, with no checks.
 */
namespace Engine;

public partial struct Vector2Int
{
    public int x, y;

    public Vector2Int(int x, int y) => (this.x, this.y) = (x, y);
}
