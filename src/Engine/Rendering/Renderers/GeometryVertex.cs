namespace Engine;

/// <summary>A vertex that is made anew for every picture.</summary>
public struct GeometryVertex
{
    public Vector3 position;
    public Vector3 normal;
    public Color32 color;
    public Vector2 uv;
}
