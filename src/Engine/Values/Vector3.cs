namespace Engine;

public partial struct Vector3
{
    public float x, y, z;

    public Vector3(float x, float y, float z) => (this.x, this.y, this.z) = (x, y, z);
}
