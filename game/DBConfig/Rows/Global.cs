using Engine;

namespace DBConfig;

/// <summary>Single values. Others reach them through the game's core, which has a class of this name.</summary>
sealed class Global(string id, JsonNode fields) : Row(id, fields)
{
    internal static readonly Table<Global> Table = new(static (id, fields) => new Global(id, fields), texts: ["ClintValue4"], numbers: ["ClintValue1"]);

    internal static bool Reload() => Table.Reload();
}
