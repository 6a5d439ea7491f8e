using System;
using Engine;
using Morvek.Localization;

namespace DBConfig;

/// <summary>What players read, by number, in each language of the game.</summary>
public sealed class Texts(string id, JsonNode fields) : Row(id, fields)
{
    internal static readonly Table<Texts> Table = new(static (id, fields) => new Texts(id, fields), texts: Enum.GetNames<Language>(), numbers: []);

    /// <summary>In the player's language, or in the region's own.</summary>
    public string Text => Fields[Locale.curLanguage.ToString()]?.Text ?? Fields[Locale.curDefaultLanguage.ToString()]?.Text ?? "";

    public static bool Reload() => Table.Reload();
}
