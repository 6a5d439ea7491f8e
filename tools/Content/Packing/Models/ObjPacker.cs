/*
 * Packs a model into one block of bytes: the length of a JSON document, the document, the number
 * of meshes, and the meshes. Pack lets ObjFile parse the text and CheckNames test the option
 * before DescribeObjects builds the document, which refers to meshes by name and gets its
 * materials through FindMaterial.
 */
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text.Json;
using Engine;

namespace Content;

/// <summary>
/// Models: a template with one object for each mesh. Option: materials: {"name in the model": asset}, by path or id.
/// </summary>
sealed class ObjPacker : IAssetPacker
{
    public IReadOnlyList<Member> Options { get; } = [Member.Parse("materials map")];

    public AssetData Pack(AssetSource source)
    {
        var meshes = new ObjFile(source).Meshes;
        CheckNames(source, [.. meshes.SelectMany(static mesh => mesh.Materials).Distinct()]);
        // Materials are looked up lazily, so a fault from FindMaterial arises here, while the
        // serializer runs through them.
        byte[] document = JsonSerializer.SerializeToUtf8Bytes(new { id = source.Id, objects = DescribeObjects(source, meshes) });
        var stream = new MemoryStream();
        var writer = new BinaryWriter(stream);
        writer.Write(document.Length);
        writer.Write(document);
        writer.Write(meshes.Count);
        foreach (var mesh in meshes) mesh.Build().Write(writer);
        return new AssetData(ModelLoader.Type, stream.ToArray(), [.. meshes.Select(mesh => mesh.Name)]);
    }

    /// <summary>
    /// FindMaterial asks only for names that the model has, so without this check a misspelled name
    /// in the option would go unnoticed.
    /// </summary>
    static void CheckNames(AssetSource source, string[] names)
    {
        if (!source.Options.TryGetProperty("materials", out var materials)) return;
        string known = string.Join(", ", names.Select(static name => $"'{name}'"));
        foreach (JsonProperty material in materials.EnumerateObject())
            if (!names.Contains(material.Name)) throw source.OptionFault("materials", $"the model has no material '{material.Name}', only {known}");
    }

    /// <summary>A model of one mesh is one object; several hang below a common root.</summary>
    static IEnumerable<object> DescribeObjects(AssetSource source, List<ObjMesh> meshes)
    {
        string name = Path.GetFileNameWithoutExtension(source.Path);
        if (meshes.Count == 1) return [Describe(source, meshes[0], name, 1, null)];
        // The root takes id 1, so the meshes count from 2: two meshes get the ids 2 and 3, both
        // with parent 1.
        return meshes.Select((mesh, i) => Describe(source, mesh, mesh.Name, i + 2, 1)).Prepend(new { id = 1, name });
    }

    static object Describe(AssetSource source, ObjMesh mesh, string name, int id, int? parent)
    {
        // The reference uses the mesh's own name, even where the object bears the file's name.
        object filter = new { type = TypeNames.Of(typeof(MeshFilter)), f = new { sharedMesh = new { a = source.Id, p = mesh.Name } } };
        object renderer = new
        {
            type = TypeNames.Of(typeof(MeshRenderer)), f = new { materials = mesh.Materials.Select(material => FindMaterial(source, material)) },
        };
        return new { id, parent, name, components = new[] { filter, renderer } };
    }

    /// <summary>
    /// Gives null for a material without an entry in the option. The null stays in the list, so
    /// that the other materials keep the places of their sub-meshes.
    /// </summary>
    static object? FindMaterial(AssetSource source, string name)
    {
        if (!source.Options.TryGetProperty("materials", out var materials) || !materials.TryGetProperty(name, out var target)) return null;
        string? material = target.ValueKind == JsonValueKind.String ? source.Refer(target.GetString()!) : null;
        return new { a = material ?? throw source.OptionFault("materials", $"there is no material '{target}' for '{name}'") };
    }
}
