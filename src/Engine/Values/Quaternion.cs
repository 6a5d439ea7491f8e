namespace Engine;

public partial struct Quaternion
{
    public float x, y, z, w;

    public Quaternion(float x, float y, float z, float w) => (this.x, this.y, this.z, this.w) = (x, y, z, w);
}
