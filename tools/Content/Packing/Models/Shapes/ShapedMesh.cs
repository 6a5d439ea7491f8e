/*
 * Turns a JSON description into a mesh: Read deserializes it, lets each piece add its vertices to
 * one shared MeshDraft, in the order given, and builds the mesh from that. Unknown members are
 * refused with a message that lists the known ones.
 */
using System.Linq;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.RegularExpressions;
using Engine;

namespace Content;

/// <summary>A mesh told by its shapes in place of lists of numbers: {shapes: [..], bones: for models that bend}.</summary>
sealed partial record ShapedMesh
{
    static readonly JsonSerializerOptions s_reading = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase, UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
    };

    public required Piece[] Shapes { get; init; }

    public int Bones { get; init; } = 1;

    internal static Mesh Read(JsonElement root)
    {
        var told = Deserialize(root);
        var draft = new MeshDraft();
        // Each piece sets the draft's Place before it adds anything, so none inherits the
        // position, turn or scale of the one before.
        foreach (Piece piece in told.Shapes) piece.AddTo(draft);
        return draft.Build(told.Bones);
    }

    static ShapedMesh Deserialize(JsonElement root)
    {
        try
        {
            return root.Deserialize<ShapedMesh>(s_reading)!;
        }
        catch (JsonException failure) when (UnknownMember().Match(failure.Message) is { Success: true } found)
        {
            // The class in the message can be a nested one such as Piece, so its members are the
            // ones listed, spelled as in the JSON.
            var known = typeof(ShapedMesh).Assembly.GetType(found.Groups[2].Value)!.GetProperties()
                .Select(static member => JsonNamingPolicy.CamelCase.ConvertName(member.Name));
            throw new JsonException($"there is no member '{found.Groups[1].Value}', only {string.Join(", ", known)}", failure.Path, failure.LineNumber, null);
        }
    }

    /// <summary>The reader's message names the member and the class that lacks it.</summary>
    [GeneratedRegex("'([^']*)'.*'(Content[^']*)'")]
    private static partial Regex UnknownMember();
}
