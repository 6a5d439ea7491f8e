/*
 * Keeps requested meshes in one static list that the pictures share. Add only records; AddTo later
 * tests each entry against one picture's camera and frustum, and leaves it queued so that other
 * cameras can draw it too, until Clear.
 */
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Meshes drawn by hand; they are forgotten at the end of the frame.</summary>
static class MeshQueue
{
    record struct Entry(Mesh Mesh, Matrix4x4 Matrix, Material Material, int Layer, Camera? Camera, int SubMesh);

    static readonly List<Entry> s_entries = [];

    internal static void Add(Mesh mesh, in Matrix4x4 matrix, Material material, int layer, Camera? camera, int subMesh) =>
        s_entries.Add(new Entry(mesh, matrix, material, layer, camera, subMesh));

    internal static void Clear() => s_entries.Clear();

    internal static void AddTo(Picture picture, in Frustum frustum)
    {
        var camera = picture.Camera!;
        foreach (ref readonly var entry in CollectionsMarshal.AsSpan(s_entries))
        {
            // The shift comes before the &, so a mask of 4 lets only layer 2 through.
            if (entry.Mesh == null || (camera.cullingMask >> entry.Layer & 1) == 0) continue;
            // An entry without a camera is meant for all of them.
            if (entry.Camera is not null && !ReferenceEquals(entry.Camera, camera)) continue;
            // Renderer stays null, so the draw gets no lightmap and sorts with sorting layer and
            // order 0.
            var place = new VisibleRenderer { Matrix = entry.Matrix, Bounds = Renderer.Place(entry.Matrix, entry.Mesh.bounds), Layer = entry.Layer };
            if (frustum.Touches(place.Bounds)) picture.AddMesh(place, entry.Mesh, entry.Mesh.RequireInput(null), entry.SubMesh, [entry.Material]);
        }
    }
}
