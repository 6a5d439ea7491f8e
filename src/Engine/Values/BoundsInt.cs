/*
 * Keeps a whole-number box as position and full size, not halved.
 */
namespace Engine;

public partial struct BoundsInt
{
    public Vector3Int position, size;

    public BoundsInt(Vector3Int position, Vector3Int size) => (this.position, this.size) = (position, size);
}
