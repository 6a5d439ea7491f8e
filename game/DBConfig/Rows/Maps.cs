using Engine;

namespace DBConfig;

/// <summary>The places of the game, with the names of their scenes. Others reach them through the game's core, which has a class of this name.</summary>
sealed class Maps(string id, JsonNode fields) : Row(id, fields)
{
    internal static readonly Table<Maps> Table = new(static (id, fields) => new Maps(id, fields), texts: ["Mapres"], numbers: []);

    internal static bool Reload() => Table.Reload();
}
