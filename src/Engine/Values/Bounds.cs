/*
 * Keeps a box as centre and half size: size 4 becomes extent 2.
 */
namespace Engine;

public partial struct Bounds
{
    public Vector3 center, extents;

    public Bounds(Vector3 center, Vector3 size) => (this.center, extents) = (center, new Vector3(size.x / 2, size.y / 2, size.z / 2));
}
