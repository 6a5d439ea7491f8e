using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Text.Json;
using System.Xml;

namespace Content;

/// <summary>Tables, settings and definitions of sounds, which the game gets as they are: with a slip in one, it would play without texts or sounds.</summary>
static class DataFile
{
    /// <summary>Checks JSON and XML. Settings (.cfg) may have any form: only those that begin like JSON are checked.</summary>
    internal static IEnumerable<string> FindFaults(string file) => (Path.GetExtension(file) switch
    {
        ".json" => CheckJson(file),
        ".cfg" when File.ReadLines(file).FirstOrDefault()?.StartsWith('{') == true => CheckJson(file),
        ".xml" => CheckXml(file),
        _ => [],
    }).Select(static fault => fault.Message);

    static List<ContentException> CheckJson(string file)
    {
        var faults = new List<ContentException>();
        ReadOnlySpan<byte> text = File.ReadAllBytes(file);
        if (text.StartsWith(Encoding.UTF8.Preamble)) text = text[Encoding.UTF8.Preamble.Length..];
        var reader = new Utf8JsonReader(text, DocumentPacker.Reading);
        var objects = new Stack<HashSet<string>>();
        try
        {
            while (reader.Read())
            {
                if (reader.TokenType == JsonTokenType.StartObject) objects.Push([]);
                else if (reader.TokenType == JsonTokenType.EndObject) objects.Pop();
                else if (reader.TokenType == JsonTokenType.PropertyName && reader.GetString() is { } name && !objects.Peek().Add(name))
                    faults.Add(new(file, text[..(int)reader.TokenStartIndex].Count((byte)'\n') + 1, $"there is another '{name}' before this one"));
            }
        }
        catch (JsonException failure)
        {
            faults.Add(new(file, ContentException.LineOf(failure), text.IsEmpty ? "the file is empty" : failure.Message));
        }
        return faults;
    }

    static List<ContentException> CheckXml(string file)
    {
        try
        {
            using var reader = XmlReader.Create(file);
            while (reader.Read()) { }
            return [];
        }
        catch (XmlException failure)
        {
            return [new(file, Math.Max(failure.LineNumber, 1), failure.Message)];
        }
    }
}
