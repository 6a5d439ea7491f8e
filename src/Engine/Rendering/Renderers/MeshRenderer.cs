namespace Engine;

/// <summary>Draws the mesh of the <see cref="MeshFilter"/> on the same object.</summary>
public sealed class MeshRenderer : Renderer
{
    MeshFilter? _filter;

    /// <summary>A mesh of as many vertices whose attributes stand in for those of the drawn one.</summary>
    public Mesh? additionalVertexStreams { get; set; }

    /// <summary>Its mesh was combined with others by the content tool; the vertices are in the world.</summary>
    public override bool isPartOfStaticBatch => firstStaticSubMesh >= 0;

    /// <summary>First of its own sub-meshes in the combined mesh, -1 when the mesh is its own.</summary>
    [field: Stored] internal int firstStaticSubMesh { get; set; } = -1;

    Mesh? Mesh
    {
        get
        {
            if (_filter == null && !TryGetComponent(out _filter)) return null;
            return _filter!.sharedMesh ? _filter.sharedMesh : null;
        }
    }

    private protected override Bounds OwnBounds
    {
        get
        {
            var mesh = Mesh;
            if (mesh == null) return default;
            return isPartOfStaticBatch ? mesh.GetSubMesh(firstStaticSubMesh).bounds : mesh.bounds;
        }
    }

    private protected override void FindPlace(out Matrix4x4 matrix, out Bounds world)
    {
        if (!isPartOfStaticBatch)
        {
            base.FindPlace(out matrix, out world);
            return;
        }
        matrix = Matrix4x4.identity;
        world = localBounds;
    }

    internal override void Collect(Picture picture, in VisibleRenderer place)
    {
        var mesh = Mesh;
        if (mesh == null) return;
        int input = mesh.RequireInput(additionalVertexStreams);
        if (isPartOfStaticBatch) picture.AddMesh(place, mesh, input, firstStaticSubMesh, Slots, LastStaticSubMesh(mesh));
        else picture.AddMesh(place, mesh, input, 0, Slots);
    }

    /// <summary>The next one has vertices of its own: it belongs to a neighbour.</summary>
    int LastStaticSubMesh(Mesh mesh)
    {
        int last = firstStaticSubMesh, vertices = mesh.GetSubMesh(last).firstVertex;
        while (last + 1 < mesh.subMeshCount && mesh.GetSubMesh(last + 1).firstVertex == vertices) last++;
        return last;
    }
}

/// <summary>Holds the mesh that the <see cref="MeshRenderer"/> of the same object draws.</summary>
public sealed class MeshFilter : Component
{
    public Mesh? sharedMesh { get; set; }
    public Mesh? mesh { get => sharedMesh; set => sharedMesh = value; }
}
