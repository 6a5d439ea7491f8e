using System;
using System.Collections;
using System.Collections.Generic;
using System.Reflection;
using System.Text.Json;

namespace Engine;

/// <summary>
/// Fills records of plain values from JSON. The platform's own reader compiles code for each type that it meets: for a profile, the first
/// thing that a program reads, that takes several times as long.
/// </summary>
static class ProfileReader
{
    /// <exception cref="JsonException">The text has an entry that the record lacks, or one of another kind.</exception>
    internal static object Read(JsonElement json, Type type)
    {
        try
        {
            if (type == typeof(string)) return json.GetString() ?? throw new FormatException();
            if (type == typeof(bool)) return json.GetBoolean();
            if (type == typeof(int)) return json.GetInt32();
            if (type == typeof(float)) return json.GetSingle();
            if (type.IsEnum) return Enum.Parse(type, json.GetString()!);
            if (type.IsArray) return ReadArray(json, type.GetElementType()!);
            return type.IsGenericType ? ReadMap(json, type.GenericTypeArguments[1]) : ReadRecord(json, type);
        }
        catch (Exception failure) when (failure is InvalidOperationException or FormatException or ArgumentException)
        {
            throw new JsonException($"{json.GetRawText()} is no {type.Name}", failure);
        }
    }

    static object ReadRecord(JsonElement json, Type type)
    {
        object record = Activator.CreateInstance(type)!;
        foreach (JsonProperty entry in json.EnumerateObject())
        {
            PropertyInfo property = (entry.Name == "" ? null : type.GetProperty(char.ToUpperInvariant(entry.Name[0]) + entry.Name[1..]))
                ?? throw new JsonException($"{type.Name} has no entry '{entry.Name}'");
            property.SetValue(record, Read(entry.Value, property.PropertyType));
        }
        return record;
    }

    static Array ReadArray(JsonElement json, Type type)
    {
        var array = Array.CreateInstance(type, json.GetArrayLength());
        for (int i = 0; i < array.Length; i++) array.SetValue(Read(json[i], type), i);
        return array;
    }

    static IDictionary ReadMap(JsonElement json, Type type)
    {
        var map = (IDictionary)Activator.CreateInstance(typeof(Dictionary<,>).MakeGenericType(typeof(string), type))!;
        foreach (JsonProperty entry in json.EnumerateObject()) map.Add(entry.Name, Read(entry.Value, type));
        return map;
    }
}
