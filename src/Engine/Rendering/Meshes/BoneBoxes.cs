namespace Engine;

/// <summary>
/// For each bone of a mesh the box around the vertices that it moves, in the resting pose. Moved with their bones they hold the mesh in every pose.
/// </summary>
static class BoneBoxes
{
    /// <summary>Null for bones that move nothing.</summary>
    internal static Bounds?[] Measure(Mesh mesh)
    {
        if (mesh.BindPoses.Length == 0) return [];
        var boxes = new Bounds?[mesh.BindPoses.Length];
        var (vertices, weights) = (mesh.vertices, mesh.boneWeights);
        for (int i = 0; i < weights.Length; i++)
        {
            var weight = weights[i];
            Add(boxes, weight.boneIndex0, weight.weight0, vertices[i]);
            Add(boxes, weight.boneIndex1, weight.weight1, vertices[i]);
            Add(boxes, weight.boneIndex2, weight.weight2, vertices[i]);
            Add(boxes, weight.boneIndex3, weight.weight3, vertices[i]);
        }
        return boxes;
    }

    static void Add(Bounds?[] boxes, int bone, float weight, Vector3 vertex)
    {
        if (weight <= 0 || (uint)bone >= (uint)boxes.Length) return;
        var box = boxes[bone] ?? new Bounds(vertex, Vector3.zero);
        box.Encapsulate(vertex);
        boxes[bone] = box;
    }
}
