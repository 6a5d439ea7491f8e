using System;

namespace Engine;

/// <summary>Shapes drawn once over the picture, from the callback OnDebugDraw(); dropped elsewhere.</summary>
public static partial class DebugDraw
{
    public static Color color { get; set; } = new(1, 1, 1, 1);
    /// <summary>Places the shapes that follow.</summary>
    public static Matrix4x4 matrix { get; set; }

    public static void Cube(Vector3 center, Vector3 size) => throw new NotImplementedException();
    public static void WireCube(Vector3 center, Vector3 size) => throw new NotImplementedException();
    public static void Sphere(Vector3 center, float radius) => throw new NotImplementedException();
    public static void WireSphere(Vector3 center, float radius) => throw new NotImplementedException();
    public static void Frustum(Vector3 center, float fieldOfView, float far, float near, float aspect) => throw new NotImplementedException();
    public static void Ray(Vector3 from, Vector3 direction) => throw new NotImplementedException();
    public static void Line(Vector3 from, Vector3 to) => throw new NotImplementedException();
}
