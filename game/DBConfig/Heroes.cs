/*
 * Holds one hero, made by the table from an id and its JSON fields. C# code reads the typed
 * properties, which are filled once in the constructor, while scripts ask GetValue for the raw
 * fields by name.
 */
using Engine;
using Morvek.Base;

namespace DBConfig;

/// <summary>Who can be played, and how they move.</summary>
public sealed class Heroes : ILuaDB
{
    internal const string File = "Tables/Heroes.json";

    internal static readonly Table<Heroes> Table = new(File, static (id, fields) => new Heroes(id, fields));

    readonly string _id;
    readonly JsonNode _fields;

    Heroes(string id, JsonNode fields)
    {
        (_id, _fields) = (id, fields);
        // A hero without a name is called by its id, and a missing number becomes 0.
        Name = fields["name"]?.Text ?? id;
        (Speed, TurnSpeed, HopHeight) = (Number("speed"), Number("turnSpeed"), Number("hopHeight"));

        float Number(string field) => fields[field]?.Single ?? 0;
    }

    public string Name { get; }
    public float Speed { get; }
    public float TurnSpeed { get; }
    public float HopHeight { get; }

    public static bool Reload()
    {
        // Without this, Load would only return the result of the last reading.
        Table.Clear();
        return Table.Load();
    }

    public override SValue GetID() => SValue.Writer<string>.invoke(_id);

    /// <summary>
    /// A field that is missing, or neither text nor number, gives nil.
    /// </summary>
    public override SValue GetValue(string key) => _fields[key] switch
    {
        { IsString: true } text => SValue.Writer<string>.invoke(text.Text!),
        { IsNumber: true } number => SValue.Writer<float>.invoke(number.Single),
        _ => SValue.nil,
    };

    public override SValue GetValue<T>(EnumInt32<T> key) => GetValue(key.ToEnum()?.ToString() ?? "");
}
