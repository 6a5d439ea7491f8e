using System;

namespace Engine;

/// <summary>A mesh whose vertices follow bones.</summary>
public sealed partial class SkinnedMeshRenderer : Renderer
{
    public Mesh? sharedMesh { get; set; }
    public Transform?[] bones { get; set; } = [];
    public Transform? rootBone { get; set; }
    public bool updateWhenOffscreen { get; set; }
}
