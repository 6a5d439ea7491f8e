using System.Text.Json;
using System.Text.Json.Serialization;
using Engine;

namespace Content;

/// <summary>A mesh told by its shapes in place of lists of numbers: {shapes: [..], bones: for models that bend}.</summary>
sealed record ShapedMesh
{
    static readonly JsonSerializerOptions s_reading = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase, UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
    };

    public required Piece[] Shapes { get; init; }

    public int Bones { get; init; } = 1;

    internal static Mesh Read(JsonElement root)
    {
        var told = root.Deserialize<ShapedMesh>(s_reading)!;
        var draft = new MeshDraft();
        foreach (Piece piece in told.Shapes) piece.AddTo(draft);
        return draft.Build(told.Bones);
    }
}
