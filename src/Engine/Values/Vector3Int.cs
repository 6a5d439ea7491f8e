namespace Engine;

public partial struct Vector3Int
{
    public int x, y, z;

    public Vector3Int(int x, int y, int z) => (this.x, this.y, this.z) = (x, y, z);
}
