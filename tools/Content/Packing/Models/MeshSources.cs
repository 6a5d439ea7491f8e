using System;
using Engine;

namespace Content;

/// <summary>Reads the meshes of other assets.</summary>
static class MeshSources
{
    /// <param name="id">The id of a model or of a mesh.</param>
    /// <param name="part">Name of the mesh in a model.</param>
    internal static Mesh Find(AssetSource user, string id, string part)
    {
        var source = user.Open(id);
        if (source.Path.EndsWith(".obj", StringComparison.OrdinalIgnoreCase) && new ObjFile(source).Meshes.Find(mesh => mesh.Name == part) is { } found)
            return found.Build();
        if (source.Path.EndsWith(".mesh.asset", StringComparison.OrdinalIgnoreCase)) return MeshPacker.Read(source);
        throw user.Fault(1, $"'{source.Path}' has no mesh '{part}'");
    }
}
