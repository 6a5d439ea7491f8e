using System;

namespace Engine;

/// <summary>A mesh whose vertices follow bones, in the pose they have when the picture is made.</summary>
public sealed class SkinnedMeshRenderer : Renderer
{
    /// <summary>As many as a byte can count; the smallest block of uniforms has room for them.</summary>
    internal const int MostBones = 256;
    /// <summary>Three rows of a matrix.</summary>
    internal const int BoneSize = 48;

    /// <summary>How far limbs reach beyond a box that was set for the resting pose.</summary>
    const float Reach = 1.3f;

    [Stored] Transform?[] _bones = [];

    public Mesh? sharedMesh { get; set; }
    public Transform?[] bones { get => (Transform?[])_bones.Clone(); set => _bones = (Transform?[])value.Clone(); }
    /// <summary>The bone that carries the whole model; the first one when unset.</summary>
    public Transform? rootBone { get; set; }

    private protected override Bounds OwnBounds => sharedMesh != null ? sharedMesh.bounds : default;

    /// <summary>The box is that of the pose: a raised arm is seen while the body is not.</summary>
    private protected override void FindPlace(out Matrix4x4 matrix, out Bounds world)
    {
        base.FindPlace(out matrix, out world);
        if (sharedMesh == null || _bones.Length == 0 || sharedMesh.BindPoses.Length == 0) return;
        var boxes = HasLocalBounds ? [] : sharedMesh.BoneBoxes;
        bool isFound = false;
        for (int i = 0; i < boxes.Length; i++)
        {
            if (boxes[i] is not { } box) continue;
            var part = Place(PoseOf(i, matrix), box);
            if (isFound) world.Encapsulate(part);
            else (world, isFound) = (part, true);
        }
        if (isFound) return;
        world = Place(PoseOf(RootIndex, matrix), localBounds);
        world.extents *= Reach;
    }

    internal override void Collect(Picture picture, in VisibleRenderer place)
    {
        var mesh = sharedMesh;
        if (mesh == null) return;
        if (_bones.Length == 0 || mesh.BindPoses.Length == 0)
        {
            picture.AddMesh(place, mesh, mesh.RequireInput(null), 0, Slots);
            return;
        }
        int root = RootIndex;
        bool isMirrored = false;
        var rows = picture.AddBones(Math.Min(MostBones, mesh.BindPoses.Length), out int offset);
        for (int i = 0; i * 3 < rows.Length; i++)
        {
            Matrix4x4 bone = PoseOf(i, place.Matrix);
            if (FlatPose.IsFlat(bone) && Find(i) is { } flat) FlatPose.Thicken(ref bone, flat.rotation * mesh.BindPoses[i].rotation);
            if (i == root) isMirrored = bone.determinant < 0;
            rows[i * 3] = new Vector4(bone.m00, bone.m01, bone.m02, bone.m03);
            rows[i * 3 + 1] = new Vector4(bone.m10, bone.m11, bone.m12, bone.m13);
            rows[i * 3 + 2] = new Vector4(bone.m20, bone.m21, bone.m22, bone.m23);
        }
        picture.AddSkinnedMesh(place, mesh, offset, isMirrored, Slots);
    }

    int RootIndex
    {
        get
        {
            int root = rootBone == null ? 0 : Array.IndexOf(_bones, rootBone);
            return (uint)root < (uint)sharedMesh!.BindPoses.Length ? root : 0;
        }
    }

    /// <summary>Where a bone takes the vertices of the resting mesh. Those of a missing one stay where the renderer is.</summary>
    Matrix4x4 PoseOf(int bone, in Matrix4x4 own) => Find(bone) is { } found ? found.localToWorldMatrix * sharedMesh!.BindPoses[bone] : own;

    Transform? Find(int bone) => bone < _bones.Length && _bones[bone] is { } found && found ? found : null;
}
