/*
 * Stores position and size in whole numbers, unchecked and as given.
 */
namespace Engine;

public partial struct RectInt
{
    public int x, y, width, height;

    public RectInt(int x, int y, int width, int height) => (this.x, this.y, this.width, this.height) = (x, y, width, height);
}
