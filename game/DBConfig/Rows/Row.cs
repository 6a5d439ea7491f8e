using System.Globalization;
using Engine;
using Morvek.Base;

namespace DBConfig;

/// <summary>A record whose fields stand in a file. Whole numbers are numbers of the table, other ids are names, "007" too.</summary>
public abstract class Row(string id, JsonNode fields) : ILuaDB
{
    public string Id { get; } = id;

    protected JsonNode Fields => fields;

    public override SValue GetID() => ToId(Id);

    public override SValue GetValue(string key) => fields[key] switch
    {
        { IsString: true } text => SValue.Writer<string>.invoke(text.Text!),
        { IsNumber: true } number when number.Double == (int)number.Double => SValue.Writer<int>.invoke((int)number.Double),
        { IsInteger: true } number => SValue.Writer<long>.invoke(number.Integer),
        { IsNumber: true } number => SValue.Writer<float>.invoke(number.Single),
        _ => SValue.nil,
    };

    public override SValue GetValue<T>(EnumInt32<T> key) => GetValue(key.ToEnum()?.ToString() ?? "");

    internal static SValue ToId(string id) => IsNumber(id, out int number) ? SValue.Writer<int>.invoke(number) : SValue.Writer<string>.invoke(id);

    /// <summary>A record is found by the usual form of its number only.</summary>
    internal static bool IsNumber(string id, out int number) =>
        int.TryParse(id, CultureInfo.InvariantCulture, out number) && id == number.ToString(CultureInfo.InvariantCulture);
}
