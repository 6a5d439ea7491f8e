/*
 * Converts between SValue and JsonNode in both directions. Lists and tables go through Convert,
 * which hands each element to BaseValueToJSONObject and puts a JSON null where that gives nothing.
 * On the way back SValueFromJSON picks the narrowest whole type: 5 becomes an int, while
 * 3000000000 exceeds int.MaxValue and keeps the node's wider type.
 */
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.NativePlugins;

/// <summary>Dynamic values as JSON, and back. A text is taken for JSON itself.</summary>
public static class JSONHelper
{
    /// <summary>Null for a value that JSON cannot express.</summary>
    public static JsonNode? BaseValueToJSONObject(SValue value)
    {
        // A string is parsed, not quoted: the text [1,2] comes out as an array of two numbers. The
        // range case stands after the named ones, so a named type that lies inside the range has
        // already been handled.
        switch (value.Type)
        {
            case SValue.DataType.Null: return null;
            case SValue.DataType.Boolean: return value.GetBoolean();
            case SValue.DataType.Single or SValue.DataType.Double: return value.GetSingle();
            case SValue.DataType.String: return JsonNode.Parse(value.Get<string>());
            case SValue.DataType.Dataset: return value.Get<Dataset>()?.ToJSON();
            case > SValue.DataType.Null and <= SValue.DataType.Vector4Int: return value.GetInt64();
            default:
                ULogFile.Shared.instance.LogError("Could not convert type '{0}' to JSONObject.", value.GetHostType()?.Name);
                return null;
        }
    }

    /// <inheritdoc cref="BaseValueToJSONObject(SValue)"/>
    public static JsonNode? BaseValueToJSONObject<T>(T value) => BaseValueToJSONObject(SValue.Writer<T>.invoke(value));

    public static JsonNode? ArrayToJSON(List<SValue>? values)
    {
        // A null list gives null, but an empty one gives an empty array.
        if (values == null) return null;
        JsonNode json = JsonNode.NewArray();
        // Convert does not return null, so positions are kept: if element 1 of three fails, the
        // result still has three entries, with null in the middle.
        for (int i = 0; i < values.Count; i++) json.Add(Convert(values[i], "index", i));
        return json;
    }

    public static JsonNode? HashTableToJSON(Dictionary<string, SValue>? values)
    {
        if (values == null) return null;
        JsonNode json = JsonNode.NewObject();
        foreach ((string name, SValue value) in values) json.Add(name, Convert(value, "key", name));
        return json;
    }

    /// <summary>An object or an array stays JSON, inside of the value.</summary>
    public static SValue SValueFromJSON(JsonNode? json) => json?.Kind switch
    {
        JsonKind.String => SValue.Ctor(json.Text ?? ""),
        JsonKind.Number when !json.IsInteger => SValue.Ctor(json.Single),
        JsonKind.Number => json.Integer is >= int.MinValue and <= int.MaxValue ? SValue.Ctor((int)json.Integer) : SValue.Ctor(json.Integer),
        JsonKind.Bool => SValue.Ctor(json.Bool),
        JsonKind.Object or JsonKind.Array => Hold(json),
        _ => default,
    };

    /// <summary>
    /// Set changes a variable in place, which a switch arm cannot do, hence this helper.
    /// </summary>
    static SValue Hold(JsonNode json)
    {
        SValue value = default;
        value.Set(json);
        return value;
    }

    static JsonNode Convert<T>(SValue value, string place, T where)
    {
        // A value of type Null also ends up here without a node, so it is logged like one that
        // cannot be converted.
        if (BaseValueToJSONObject(value) is { } json) return json;
        ULogFile.Shared.instance.LogError("ArrayToJSON failed at {0}: {1}", place, where);
        return JsonNode.Null;
    }
}
