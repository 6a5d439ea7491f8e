using System;

namespace Engine;

/// <summary>A mesh whose vertices follow bones, in the pose they have when the picture is made.</summary>
public sealed partial class SkinnedMeshRenderer : Renderer
{
    internal const int MostBones = 64;

    /// <summary>Limbs reach beyond the box of the resting pose.</summary>
    const float Reach = 1.3f;

    [Stored] Transform?[] _bones = [];

    public Mesh? sharedMesh { get; set; }
    public Transform?[] bones { get => (Transform?[])_bones.Clone(); set => _bones = (Transform?[])value.Clone(); }
    /// <summary>The bone that carries the whole model; the first one when unset.</summary>
    public Transform? rootBone { get; set; }

    private protected override Bounds OwnBounds => sharedMesh != null ? sharedMesh.bounds : default;

    private protected override void FindPlace(out Matrix4x4 matrix, out Bounds world)
    {
        base.FindPlace(out matrix, out world);
        if (sharedMesh == null) return;
        int root = rootBone == null ? 0 : Math.Max(0, Array.IndexOf(_bones, rootBone));
        if (root >= _bones.Length || root >= sharedMesh.BindPoses.Length || _bones[root] == null) return;
        world = Place(_bones[root]!.localToWorldMatrix * sharedMesh.BindPoses[root], localBounds);
        world.extents *= Reach;
    }

    internal override void Collect(Picture picture, in VisibleRenderer place)
    {
        var mesh = sharedMesh;
        if (mesh == null) return;
        int count = Math.Min(MostBones, Math.Min(_bones.Length, mesh.BindPoses.Length));
        if (count == 0)
        {
            picture.AddMesh(place, mesh, mesh.RequireInput(null), 0, Slots);
            return;
        }
        var rows = picture.AddBones(out int offset);
        Matrix4x4 fromWorld = place.Matrix.inverse;
        for (int i = 0; i < count; i++)
        {
            Matrix4x4 bone = _bones[i] is { } b && b ? fromWorld * b.localToWorldMatrix * mesh.BindPoses[i] : Matrix4x4.identity;
            (rows[i * 3], rows[i * 3 + 1], rows[i * 3 + 2]) = (bone.GetRow(0), bone.GetRow(1), bone.GetRow(2));
        }
        picture.AddMesh(place, mesh, mesh.RequireInput(null), 0, Slots, offset);
    }
}
