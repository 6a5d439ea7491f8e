namespace Engine;

public partial struct Vector4
{
    public float x, y, z, w;

    public Vector4(float x, float y, float z, float w) => (this.x, this.y, this.z, this.w) = (x, y, z, w);
}
