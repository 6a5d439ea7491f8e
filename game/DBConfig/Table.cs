using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace DBConfig;

/// <summary>A table, whatever its records are.</summary>
interface ITable : ILuaDBKeys
{
    Type RowType { get; }
    string File { get; }
    bool IsLoaded { get; }

    bool Load();
    void Clear();
    ILuaDB? Find(SValue id);
}

/// <summary>The records of a file, which is read when the first of them is asked for.</summary>
sealed class Table<T>(Func<string, JsonNode, T> read) : ITable where T : Row
{
    readonly List<T> _records = [];
    readonly Dictionary<string, T> _byId = [];

    public Type RowType => typeof(T);
    public string File { get; } = $"Tables/{typeof(T).Name}.json";
    public bool IsLoaded => _records.Count > 0;

    public int Count => Load() ? _records.Count : 0;
    public SValue Key(int index) => _records[index].GetID();

    public Dataset GetKeys(Dataset keyList)
    {
        for (int i = 0; i < Count; i++)
        {
            if (int.TryParse(_records[i].Id, out int number)) keyList.Add(number);
            else keyList.Add(_records[i].Id);
        }
        return keyList;
    }

    public ILuaDB? Find(SValue id) => Find(id.Read<string>() is { Length: > 0 } name ? name : id.Read<int>().ToString());

    internal T? Find(string id) => Load() ? _byId.GetValueOrDefault(id) : null;

    public bool Reload()
    {
        Clear();
        return Load();
    }

    public void Clear()
    {
        _records.Clear();
        _byId.Clear();
    }

    public bool Load()
    {
        if (IsLoaded) return true;
        if (!JsonNode.TryParse(StreamingAssetsLoader.LoadText(File), out JsonNode? table, out string fault) || !table.IsObject)
        {
            ULogFile.sharedInstance.LogError("The table '{0}' is missing or damaged. {1}", File, fault);
            return false;
        }
        for (int i = 0; i < table.Count; i++)
        {
            T record = read(table.Names[i], table.Children[i]);
            _records.Add(record);
            _byId[record.Id] = record;
        }
        return true;
    }
}
