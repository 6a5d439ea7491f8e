using Morvek.Base;

namespace DBConfig;

/// <summary>A record of a configuration table. Its fields are found by name or by the numbers of an enumeration.</summary>
public abstract class ILuaDB
{
    /// <summary>Free for those who use the record.</summary>
    public object? userdata { get; set; }

    public abstract SValue GetID();
    public abstract SValue GetValue(string key);
    public abstract SValue GetValue<T>(EnumInt32<T> key);
}

/// <summary>The ids of a table's records.</summary>
public interface ILuaDBKeys
{
    int Count { get; }
    SValue Key(int index);

    /// <summary>Adds the ids to the list, which is also the result.</summary>
    Dataset GetKeys(Dataset keyList);
}
