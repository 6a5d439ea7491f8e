using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Datasets as JSON. One with both parts is an object whose last member holds the array part. Kinds without a JSON form are left out; empty places
/// of an array are null, so that the others keep theirs.
/// </summary>
static class DatasetJson
{
    const string ArrayPart = "__arraypart";

    /// <summary>Texts come from other modules: what lies deeper is left out instead of ending the process.</summary>
    internal const int DeepestLevel = 256;

    public static Dataset.Value? Read(JsonNode? json, int level)
    {
        if (json == null || level > DeepestLevel) return null;
        if (json.Kind == JsonKind.Baked) return Read(JsonNode.Parse(json.Text), level + 1);
        Dataset.Value entry = Dataset.Value.FromPool();
        switch (json.Kind)
        {
            case JsonKind.String: entry.Set(json.Text ?? ""); break;
            case JsonKind.Bool: entry.Set(json.Bool); break;
            case JsonKind.Number when !json.IsInteger: entry.Set(json.Single); break;
            case JsonKind.Number when json.Integer is >= int.MinValue and <= int.MaxValue: entry.Set((int)json.Integer); break;
            case JsonKind.Number: entry.Set(json.Integer); break;
            case JsonKind.Object: entry.Set(ReadTable(json, level + 1)); break;
            case JsonKind.Array: entry.Set(ReadArray(json, level + 1)); break;
        }
        return entry;
    }

    static Dataset ReadTable(JsonNode json, int level)
    {
        Dataset set = Dataset.FromPool(Dataset.Type.HashTable);
        for (int i = 0; i < json.Count; i++)
        {
            Dataset.Value? entry = Read(json.Children[i], level);
            if (entry == null) set.Set(json.Names[i], new Dataset.Value());
            else set.RawSet(json.Names[i], ref entry);
            // A dataset refuses an empty name: then the entry is still ours.
            entry?.Dispose();
        }
        return set;
    }

    static Dataset ReadArray(JsonNode json, int level)
    {
        Dataset set = Dataset.FromPool(Dataset.Type.Array);
        foreach (JsonNode item in json.Children)
        {
            Dataset.Value? entry = Read(item, level);
            if (entry == null) set.Add(new Dataset.Value());
            else set.RawAdd(ref entry);
        }
        return set;
    }

    public static JsonNode? Write(Dataset.Value? value, int level) => value?.Type switch
    {
        SValue.DataType.Boolean => value.GetBoolean(),
        >= SValue.DataType.Char and <= SValue.DataType.Color32 => value.GetInt64(),
        // Doubles are written as floats too, since the readers of this JSON know only those. Times are therefore sent as integers.
        SValue.DataType.Single or SValue.DataType.Double => value.GetSingle(),
        SValue.DataType.String => value.Get<string>() ?? "",
        SValue.DataType.Dataset => Write(value.Get<Dataset>(), level),
        _ => null,
    };

    public static JsonNode? Write(Dataset? dataset, int level)
    {
        if (dataset == null || dataset._isVisited || level >= DeepestLevel - 1) return null;
        dataset._isVisited = true;
        try
        {
            JsonNode? table = dataset.GetTableCount() > 0 ? WriteTable(dataset._table!, level + 1) : null;
            JsonNode? array = dataset.GetArrayCount() > 0 ? WriteArray(dataset._array!, level + 2) : null;
            table?.Add(ArrayPart, array);
            return table ?? array;
        }
        finally
        {
            dataset._isVisited = false;
        }
    }

    static JsonNode WriteTable(Dictionary<string, Dataset.Value> table, int level)
    {
        JsonNode json = JsonNode.NewObject();
        foreach ((string name, Dataset.Value entry) in table) json.Add(name, Write(entry, level));
        return json;
    }

    static JsonNode WriteArray(List<Dataset.Value?> array, int level)
    {
        JsonNode json = JsonNode.NewArray();
        foreach (Dataset.Value? entry in array) json.Add(entry is { HasValue: true } ? Write(entry, level) : JsonNode.Null);
        return json;
    }
}
