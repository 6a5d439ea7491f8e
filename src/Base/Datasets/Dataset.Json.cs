using Engine;

namespace Morvek.Base;

// A dataset with both parts is an object whose last member holds the array part. Kinds without a JSON form are left out; empty places of an
// array are null, so that the others keep theirs.
partial class Dataset
{
    const string ArrayPart = "__arraypart";

    /// <summary>Texts come from other modules: what lies deeper is left out instead of ending the process.</summary>
    const int DeepestLevel = 256;

    /// <summary>An entry from the pool, for the caller to dispose. Nested datasets come from their pool and belong to it.</summary>
    public static Value? JSONToValue(JsonNode? json) => JSONToValue(json, 0);

    static Value? JSONToValue(JsonNode? json, int level)
    {
        if (json == null || level > DeepestLevel) return null;
        if (json.Kind == JsonKind.Baked) return JSONToValue(JsonNode.Parse(json.Text), level + 1);
        Value entry = Value.FromPool();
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
        Dataset set = FromPool(Type.HashTable);
        for (int i = 0; i < json.Count; i++)
        {
            Value? entry = JSONToValue(json.Children[i], level);
            if (entry == null) set.Set(json.Names[i], new Value());
            else set.RawSet(json.Names[i], ref entry);
            // Still ours when the name is empty.
            entry?.Dispose();
        }
        return set;
    }

    static Dataset ReadArray(JsonNode json, int level)
    {
        Dataset set = FromPool(Type.Array);
        foreach (JsonNode item in json.Children)
        {
            Value? entry = JSONToValue(item, level);
            if (entry == null) set.Add(new Value());
            else set.RawAdd(ref entry);
        }
        return set;
    }

    public static JsonNode? ValueToJSON(Value? value) => ValueToJSON(value, 0);

    static JsonNode? ValueToJSON(Value? value, int level) => value?.Type switch
    {
        SValue.DataType.Boolean => value.GetBoolean(),
        >= SValue.DataType.Char and <= SValue.DataType.Color32 => value.GetInt64(),
        // A double too: the other side reads 32 bits. Times go as integers.
        SValue.DataType.Single or SValue.DataType.Double => value.GetSingle(),
        SValue.DataType.String => value.Get<string>() ?? "",
        SValue.DataType.Dataset => DatasetToJSON(value.Get<Dataset>(), level),
        _ => null,
    };

    /// <summary>None for an empty dataset.</summary>
    public static JsonNode? DatasetToJSON(Dataset? dataset) => DatasetToJSON(dataset, 0);

    static JsonNode? DatasetToJSON(Dataset? dataset, int level)
    {
        if (dataset == null || dataset._isVisited || level >= DeepestLevel - 1) return null;
        dataset._isVisited = true;
        try
        {
            JsonNode? table = dataset.GetTableCount() > 0 ? dataset.TableToJSON(level + 1) : null;
            JsonNode? array = dataset.GetArrayCount() > 0 ? dataset.ArrayToJSON(level + 2) : null;
            table?.Add(ArrayPart, array);
            return table ?? array;
        }
        finally
        {
            dataset._isVisited = false;
        }
    }

    JsonNode TableToJSON(int level)
    {
        JsonNode json = JsonNode.NewObject();
        foreach ((string name, Value entry) in m_table!) json.Add(name, ValueToJSON(entry, level));
        return json;
    }

    JsonNode ArrayToJSON(int level)
    {
        JsonNode json = JsonNode.NewArray();
        foreach (Value? entry in m_array!) json.Add(entry is { HasValue: true } ? ValueToJSON(entry, level) : JsonNode.Null);
        return json;
    }

    public JsonNode? ToJSON() => DatasetToJSON(this);

    /// <summary>The JSON text; an object without members for an empty dataset.</summary>
    public string ToJSONString(bool pretty)
    {
        using JsonNode.PoolScope scope = JsonNode.UsePool();
        JsonNode json = ToJSON() ?? JsonNode.NewObject();
        string text = json.ToString(pretty);
        json.Release();
        return text;
    }

    /// <summary>While the contents are written out or copied: a dataset that contains itself is visited once.</summary>
    bool _isVisited;

    /// <summary>One line per entry, nested datasets indented.</summary>
    public override string ToString() => ToString(0);

    public string ToString(int level)
    {
        var text = new TextBuilder();
        try
        {
            WriteTo(ref text, level);
            return text.ToString();
        }
        finally
        {
            text.Dispose();
        }
    }

    void WriteTo(ref TextBuilder text, int level)
    {
        if (_isVisited) return;
        _isVisited = true;
        try
        {
            if (GetTableCount() > 0)
            {
                foreach ((string name, Value entry) in m_table!) WriteLine(ref text, level, name, entry);
            }
            if (GetArrayCount() == 0) return;
            text.Append('\n');
            for (int i = 0; i < m_array!.Count; i++)
            {
                if (m_array[i] is { HasValue: true } entry) WriteLine(ref text, level, $"[{i}]", entry);
            }
        }
        finally
        {
            _isVisited = false;
        }
    }

    static void WriteLine(ref TextBuilder text, int level, string key, Value entry)
    {
        for (int i = 0; i < level; i++) text.Append('\t');
        text.Append(key);
        if (entry.Type == SValue.DataType.Dataset)
        {
            text.Append(":\n");
            entry.Get<Dataset>()?.WriteTo(ref text, level + 1);
        }
        else
        {
            text.Append(" = ");
            text.Append(entry.ToString());
        }
        text.Append('\n');
    }
}
