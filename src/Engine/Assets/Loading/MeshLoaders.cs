/*
 * Loads single meshes, and models made of a document and its meshes. The heavy reading happens in
 * Decode; Load only registers the finished objects and fills the template.
 */
using System.IO;

namespace Engine;

sealed class MeshLoader : IAssetLoader
{
    public object Decode(byte[] data, string path) => PackedMesh.Read(new BinaryReader(new MemoryStream(data)));

    public void Load(AssetReader asset) => asset.Add((Mesh)asset.Content);
}

/// <summary>A template with its meshes as parts: the document, then the meshes.</summary>
sealed class ModelLoader : IAssetLoader
{
    internal const string Type = "Model";

    public object Decode(byte[] data, string path)
    {
        var reader = new BinaryReader(new MemoryStream(data));
        // The document's length comes first, so the reader stands at the mesh count afterwards.
        var document = ObjectDocument.Parse(reader.ReadBytes(reader.ReadInt32()), path);
        var meshes = new Mesh[reader.ReadInt32()];
        for (int i = 0; i < meshes.Length; i++) meshes[i] = PackedMesh.Read(reader);
        return (document, meshes);
    }

    public void Load(AssetReader asset)
    {
        var (document, meshes) = ((ObjectDocument, Mesh[]))asset.Content;
        document.IsInstalled = asset.IsInstalled;
        asset.Add(document.CreateTemplate());
        // Added before Fill so that the document can find them. The name is the key: a second mesh
        // of the same name would replace the first.
        foreach (var mesh in meshes) asset.Add(mesh, mesh.name);
        document.Fill(asset);
    }
}
