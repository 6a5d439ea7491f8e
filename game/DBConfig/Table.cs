using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace DBConfig;

/// <summary>The records of a file, which is read when the first of them is asked for.</summary>
sealed class Table<T>(string file, Func<string, JsonNode, T> read) : ILuaDBKeys where T : ILuaDB
{
    readonly List<string> _ids = [];
    readonly Dictionary<string, T> _records = [];

    public int Count => Load() ? _ids.Count : 0;
    public SValue Key(int index) => SValue.Writer<string>.invoke(_ids[index]);

    public Dataset GetKeys(Dataset keyList)
    {
        for (int i = 0; i < Count; i++) keyList.Add(_ids[i]);
        return keyList;
    }

    internal T? Find(SValue id) => Load() && id.Read<string>() is { } key ? _records.GetValueOrDefault(key) : null;

    internal void Clear()
    {
        _ids.Clear();
        _records.Clear();
    }

    internal bool Load()
    {
        if (_ids.Count > 0) return true;
        if (JsonNode.Parse(StreamingAssetsLoader.LoadText(file)) is not { IsObject: true } table)
        {
            ULogFile.sharedInstance.LogError("The table '{0}' is missing or damaged", file);
            return false;
        }
        for (int i = 0; i < table.Count; i++)
        {
            _ids.Add(table.Names[i]);
            _records[table.Names[i]] = read(table.Names[i], table.Children[i]);
        }
        return true;
    }
}
