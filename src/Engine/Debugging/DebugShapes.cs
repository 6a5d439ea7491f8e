/*
 * Gathers lines and solids while the debug callbacks run, then turns them into one piece of
 * geometry for the main camera. Run empties the lists, opens them, raises the callbacks, closes
 * them and draws; the Add methods drop whatever comes while the lists are closed. Shapes arrive in
 * world space, since DebugDraw has already applied its matrix.
 */
using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Collects the debug shapes of the current frame and draws them with the main camera's view.</summary>
static class DebugShapes
{
    /// <summary>Width of a line, by its distance from the eye.</summary>
    const float LineWidth = 0.002f;

    static readonly List<(Vector3 From, Vector3 To, Color32 Color)> s_lines = [];
    static readonly List<(Mesh Mesh, Matrix4x4 Pose, Color32 Color)> s_solids = [];
    static bool s_isOpen;

    /// <summary>
    /// Shapes stay in the lists after drawing, so this tells of the latest run until the next one
    /// clears them.
    /// </summary>
    internal static int Count => s_lines.Count + s_solids.Count;

    internal static void Run()
    {
        s_lines.Clear();
        s_solids.Clear();
        // Read once before the callbacks, so a callback that flips the switch changes only the
        // next run.
        s_isOpen = DebugDraw.enabled;
        (DebugDraw.color, DebugDraw.matrix) = (Color.white, Matrix4x4.identity);
        LifeCycle.RunDebugDraw();
        s_isOpen = false;
        if (Count > 0 && Camera.main is { } camera && camera) Draw(camera);
    }

    internal static void Add(Vector3 from, Vector3 to, Color color)
    {
        if (s_isOpen) s_lines.Add((from, to, color));
    }

    internal static void Add(Mesh mesh, Matrix4x4 pose, Color color)
    {
        if (s_isOpen) s_solids.Add((mesh, pose, color));
    }

    static void Draw(Camera camera)
    {
        Picture picture = Picture.Take();
        try
        {
            picture.SetView(camera.worldToCameraMatrix, camera.projectionMatrix, camera.transform.position, null);
            GeometryWriter writer = picture.Writer;
            writer.Open(new VisibleRenderer { Matrix = Matrix4x4.identity });
            writer.Begin(DefaultMaterials.UI, Texture2D.white);
            foreach (var (mesh, pose, color) in s_solids) WriteSolid(writer, mesh, pose, color);
            foreach (var (from, to, color) in s_lines) WriteLine(writer, camera.transform.position, from, to, color);
            writer.Finish();
            picture.Build();
            picture.Draw();
        }
        finally
        {
            // In the finally block, so that the picture goes back even when writing or drawing
            // throws.
            picture.Return();
        }
    }

    static void WriteLine(GeometryWriter writer, Vector3 eye, Vector3 from, Vector3 to, Color32 color)
    {
        // The cross product is at right angles to both the line and the view towards it, so the
        // quad faces the eye. Each end is moved both ways by its own distance times LineWidth: 10
        // units away that is 0.02 to each side, which keeps the width on screen even.
        Vector3 side = Vector3.Cross(to - from, eye - from).normalized * LineWidth;
        Vector3 atFrom = side * (eye - from).magnitude, atTo = side * (eye - to).magnitude;
        var quad = writer.AddQuads(1);
        // The corners go round the outline; swapping the last two would cross the quad over
        // itself.
        quad[0] = new GeometryVertex { position = from - atFrom, color = color };
        quad[1] = new GeometryVertex { position = from + atFrom, color = color };
        quad[2] = new GeometryVertex { position = to + atTo, color = color };
        quad[3] = new GeometryVertex { position = to - atTo, color = color };
    }

    static void WriteSolid(GeometryWriter writer, Mesh mesh, Matrix4x4 pose, Color32 color)
    {
        Vector3[] positions = mesh.vertices;
        // Only the first submesh is taken.
        int[] triangles = mesh.GetIndices(0);
        writer.AddMesh(positions.Length, triangles.Length, out var vertices, out var indices);
        triangles.AsSpan().CopyTo(indices);
        for (int i = 0; i < positions.Length; i++) vertices[i] = new GeometryVertex { position = pose.MultiplyPoint3x4(positions[i]), color = color };
    }
}
