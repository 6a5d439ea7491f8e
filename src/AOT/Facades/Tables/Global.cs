/*
 * Reads single values by key from the "Global" table, or from _root when a derived class has set
 * it. The two value getters go through Find, which uses the row lookup of DBProxy and logs a
 * missing key.
 */
using DBConfig;
using Morvek.Base;

namespace Plugins.AOT.ProjectAPIBridge.DBConfig;

/// <summary>The table of single values.</summary>
public class Global<T> : DBProxy where T : Global<T>, new()
{
    const string Table = "Global", TextColumn = "ClintValue4", NumberColumn = "ClintValue1";

    /// <summary>Takes the place of the game's table.</summary>
    protected static LuaDBTable? _root;

    public static T? Get(string id, bool ignoreError) => Get<T>(_root, Table, SValue.Writer<string>.invoke(id), ignoreError);

    public static string GetStringValue(string key) => Find(key)?.GetValue(TextColumn).Read<string>() ?? "";
    /// <summary>
    /// A missing row also gives 0, so only the log tells it from a stored 0.
    /// </summary>
    public static int GetIntValue(string key) => Find(key)?.GetValue(NumberColumn).Read<int>() ?? 0;

    static ILuaDB? Find(string key)
    {
        ILuaDB? row = Get(key, true)?.raw;
        if (row == null) ULogFile.Shared.instance.LogError("Global[{0}] is nil", key);
        return row;
    }
}
