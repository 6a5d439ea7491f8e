using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;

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

    /// <summary>What is wrong with a field of a record, or null.</summary>
    string? FindFault(string field, JsonNode value);
}

/// <summary>The records of a file, which is read when the first of them is asked for.</summary>
/// <param name="read">Makes a record from its id and its fields.</param>
/// <param name="texts">Fields that hold a text.</param>
/// <param name="numbers">Fields that hold a number.</param>
sealed class Table<T>(Func<string, JsonNode, T> read, string[] texts, string[] numbers) : ITable where T : Row
{
    readonly List<T> _records = [];
    readonly Dictionary<string, T> _byId = [];
    /// <summary>Tables are read again after an update; a fault that is still there is told once.</summary>
    readonly HashSet<string> _told = [];
    bool _isRead;

    public Type RowType => typeof(T);
    public string File { get; } = $"Tables/{typeof(T).Name}.json";
    public bool IsLoaded { get; private set; }

    public int Count => Load() ? _records.Count : 0;
    /// <summary>None beyond the last: the table may have been read anew since somebody asked for their count.</summary>
    public SValue Key(int index) => (uint)index < (uint)Count ? _records[index].GetID() : SValue.nil;

    public Dataset GetKeys(Dataset keyList)
    {
        for (int i = 0; i < Count; i++)
        {
            if (Row.IsNumber(_records[i].Id, out int number)) keyList.Add(number);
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
        IsLoaded = _isRead = false;
    }

    /// <summary>A file that is of no use is reported once. An updated one gives way to the installed one.</summary>
    public bool Load()
    {
        if (_isRead) return IsLoaded;
        _isRead = true;
        return IsLoaded = Read(isInstalled: false) || Read(isInstalled: true);
    }

    bool Read(bool isInstalled)
    {
        string text = StreamingAssetsLoader.LoadText(File, ref isInstalled, out AssetLocation location);
        if (!JsonNode.TryParse(text, out JsonNode? table, out string fault) || !table.IsObject)
        {
            string place = location.pathOrUrl.Length > 0 ? $", in '{location.pathOrUrl}'" : "";
            ULogFile.Shared.instance.LogError("The table '{0}' is missing or damaged{1}. {2}", File, place, fault);
            return false;
        }
        for (int i = 0; i < table.Count; i++)
        {
            Check(table.Names[i], table.Children[i]);
            T record = read(table.Names[i], table.Children[i]);
            _records.Add(record);
            _byId[record.Id] = record;
        }
        return true;
    }

    /// <summary>A slip of who wrote the table would else be a hero who does not move.</summary>
    void Check(string id, JsonNode fields)
    {
        if (!fields.IsObject) Tell($"a record is an object with fields, not {fields}");
        for (int i = 0; i < fields.Count; i++) Tell(FindFault(fields.Names[i], fields.Children[i]));

        void Tell(string? fault)
        {
            if (fault != null && _told.Add($"{id}: {fault}")) ULogFile.Shared.instance.LogError("{0}: '{1}': {2}", File, id, fault);
        }
    }

    public string? FindFault(string field, JsonNode value)
    {
        if (Array.IndexOf(texts, field) >= 0) return value.IsString ? null : $"'{field}' takes a text, not {value}";
        if (Array.IndexOf(numbers, field) >= 0) return value.IsNumber ? null : $"'{field}' takes a number, not {value}";
        return $"there is no field '{field}'; the class {typeof(T).Name} lists those of the table";
    }
}
