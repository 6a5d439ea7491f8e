/*
 * Finds an object's world matrix by walking from it up through its parents and joining the local
 * places read from their Transform fields. The rotations are gathered alongside, because
 * thickening a flat result needs them. The walk ends only if no parents form a loop, which the
 * constructor of ObjectList has checked.
 */
using System.Linq;
using System.Text.Json.Nodes;
using Engine;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Content;

/// <summary>Where the objects of a scene's document stand in the world.</summary>
sealed class ScenePlaces(ObjectList objects)
{
    internal Matrix4x4 Find(JsonObject entry)
    {
        var (place, turned) = (Matrix4x4.identity, Quaternion.identity);
        for (JsonObject? at = entry; at != null; at = objects.ParentOf(at))
        {
            // The parent goes on the left, so that it acts last: a child at x = 1 below a parent
            // at x = 5 with scale 2 stands at 5 + 2 * 1 = 7.
            var (local, rotation) = LocalPlace(at);
            (place, turned) = (local * place, rotation * turned);
        }
        // As the engine draws what moves.
        if (FlatPose.IsFlat(place)) FlatPose.Thicken(ref place, turned);
        return place;
    }

    (Matrix4x4 Place, Quaternion Rotation) LocalPlace(JsonObject entry)
    {
        var fields = ScenePacker.FieldsOf<Transform>(entry);
        float[] position = Read("localPosition", 0, 0, 0), rotation = Read("localRotation", 0, 0, 0, 1), scale = Read("localScale", 1, 1, 1);
        var turned = new Quaternion(rotation[0], rotation[1], rotation[2], rotation[3]);
        return (Matrix4x4.TRS(new Vector3(position[0], position[1], position[2]), turned, new Vector3(scale[0], scale[1], scale[2])), turned);

        float[] Read(string name, params float[] fallback)
        {
            if (fields?[name] is not { } value) return fallback;
            // A value that is no list of numbers becomes an empty array, which fails the length
            // check below, so one fault covers both cases.
            float[] numbers = value is JsonArray list && list.All(IsNumber) ? [.. list.Select(static number => (float)number!)] : [];
            return numbers.Length == fallback.Length
                ? numbers
                : throw objects.Fault(entry, $"\"{name}\" takes {fallback.Length} numbers, not {value.ToJsonString()}");
        }
    }

    static bool IsNumber(JsonNode? value) => value?.GetValueKind() == System.Text.Json.JsonValueKind.Number;
}
