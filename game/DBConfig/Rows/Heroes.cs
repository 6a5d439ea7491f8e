/*
 * Gives C# code typed values of a hero, while scripts read the raw fields through Row: without a
 * speed, Speed is 0 but GetValue gives nil.
 */
using System.Collections.Generic;
using Engine;

namespace DBConfig;

/// <summary>Who can be played, and how they move.</summary>
public sealed class Heroes(string id, JsonNode fields) : Row(id, fields)
{
    /// <summary>
    /// A new field has to be listed here too, or Check reports it as unknown.
    /// </summary>
    internal static readonly Table<Heroes> Table =
        new(static (id, fields) => new Heroes(id, fields), texts: ["name"], numbers: ["speed", "turnSpeed", "hopHeight"]);

    public string Name { get; } = fields["name"]?.Text ?? id;
    public float Speed { get; } = fields["speed"]?.Single ?? 0;
    public float TurnSpeed { get; } = fields["turnSpeed"]?.Single ?? 0;
    public float HopHeight { get; } = fields["hopHeight"]?.Single ?? 0;

    public static Heroes Get(string id) => Table.Find(id) ?? throw new KeyNotFoundException($"There is no hero '{id}' in {Table.File}.");

    public static bool Reload() => Table.Reload();
}
