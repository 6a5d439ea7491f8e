using System.Collections.Generic;
using System.Linq;
using System.Text.Json.Nodes;
using Engine;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Content;

/// <summary>Where the objects of a scene's document stand in the world.</summary>
sealed class ScenePlaces(IEnumerable<JsonObject> objects)
{
    readonly Dictionary<string, JsonObject> _byId = objects.Where(entry => entry["id"] != null).ToDictionary(entry => entry["id"]!.ToString());

    internal Matrix4x4 Find(JsonObject entry)
    {
        var place = Matrix4x4.identity;
        for (JsonObject? at = entry; at != null; at = at["parent"] is { } parent ? _byId.GetValueOrDefault(parent.ToString()) : null) place = LocalPlace(at) * place;
        return place;
    }

    static Matrix4x4 LocalPlace(JsonObject entry)
    {
        var fields = ScenePacker.FieldsOf<Transform>(entry);
        float[] position = Read(fields, "localPosition", 0, 0, 0), rotation = Read(fields, "localRotation", 0, 0, 0, 1), scale = Read(fields, "localScale", 1, 1, 1);
        return Matrix4x4.TRS(new Vector3(position[0], position[1], position[2]), new Quaternion(rotation[0], rotation[1], rotation[2], rotation[3]), new Vector3(scale[0], scale[1], scale[2]));
    }

    static float[] Read(JsonNode? fields, string name, params float[] fallback) => fields?[name]?.AsArray().Select(number => (float)number!).ToArray() ?? fallback;
}
