using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Text.Json;
using System.Text.RegularExpressions;
using System.Xml;
using Engine;

namespace Content;

/// <summary>Tables, settings and definitions of sounds, which the game gets as they are: with a slip in one, it would play without texts or sounds.</summary>
static partial class DataFile
{
    /// <summary>A table is an object of records, and each record an object of fields.</summary>
    const int FieldDepth = 2;
    const string Settings = "Global.cfg";

    /// <summary>Checks JSON and XML. Settings (.cfg) may have any form: only those that begin like JSON are checked.</summary>
    /// <param name="checkField">Says what is wrong with a field of a record, from its name and value.</param>
    /// <param name="hasAsset">Whether there is an asset of this path.</param>
    internal static IEnumerable<string> FindFaults(string file, Func<string, JsonNode, string?> checkField, Predicate<string> hasAsset) => (Path.GetExtension(file) switch
    {
        ".json" => CheckJson(file, checkField),
        ".cfg" when File.ReadLines(file).FirstOrDefault()?.StartsWith('{') == true => CheckJson(file, checkField),
        ".xml" => CheckXml(file, hasAsset),
        _ => [],
    }).Concat(Path.GetFileName(file) == Settings ? CheckSettings(file) : []).Select(static fault => fault.Message);

    static IEnumerable<ContentException> CheckSettings(string file)
    {
        byte[] text = AssetSource.WithoutMark(File.ReadAllBytes(file));
        // Another check tells what cannot be read.
        return !JsonNode.TryParse(Encoding.UTF8.GetString(text), out JsonNode? settings, out _) ? []
            : EnvironmentCheck.FindFaults(settings).Select(fault => new ContentException(file, ContentException.LineOf(text, fault.Word), fault.Fault));
    }

    static List<ContentException> CheckJson(string file, Func<string, JsonNode, string?> checkField)
    {
        var faults = new List<ContentException>();
        ReadOnlySpan<byte> text = AssetSource.WithoutMark(File.ReadAllBytes(file));
        var reader = new Utf8JsonReader(text, DocumentPacker.Reading);
        var objects = new Stack<HashSet<string>>();
        try
        {
            while (reader.Read())
            {
                if (reader.TokenType == JsonTokenType.StartObject) objects.Push([]);
                else if (reader.TokenType == JsonTokenType.EndObject) objects.Pop();
                if (reader.TokenType != JsonTokenType.PropertyName) continue;
                string name = reader.GetString()!;
                string? fault = objects.Peek().Add(name) ? null : $"there is another '{name}' before this one";
                if (reader.CurrentDepth == FieldDepth)
                {
                    JsonNode value = ReadValue(reader, text);
                    fault ??= checkField(name, value) ?? CheckPlaces(name, value);
                }
                if (fault != null) faults.Add(new(file, text[..(int)reader.TokenStartIndex].Count((byte)'\n') + 1, fault));
            }
        }
        catch (JsonException failure)
        {
            faults.Add(new(file, ContentException.LineOf(failure), text.IsEmpty ? "the file is empty" : failure.Message));
        }
        return faults;
    }

    /// <summary>The game puts values into the places of a text, such as {0}. With a brace too many it cannot.</summary>
    static string? CheckPlaces(string name, JsonNode value)
    {
        if (!value.IsString || value.Text is not { } text || !Place().IsMatch(text)) return null;
        try
        {
            CompositeFormat.Parse(text);
            return null;
        }
        catch (FormatException)
        {
            return $"'{name}' has places for values, and a brace that belongs to none: \"{text}\"";
        }
    }

    [GeneratedRegex(@"\{\d")]
    private static partial Regex Place();

    /// <summary>Reads ahead: the caller's reader stays at the name.</summary>
    static JsonNode ReadValue(Utf8JsonReader reader, ReadOnlySpan<byte> text)
    {
        reader.Read();
        int start = (int)reader.TokenStartIndex;
        reader.Skip();
        return JsonNode.Parse(Encoding.UTF8.GetString(text[start..(int)reader.BytesConsumed])) ?? JsonNode.Null;
    }

    static List<ContentException> CheckXml(string file, Predicate<string> hasAsset)
    {
        var faults = new List<ContentException>();
        try
        {
            using var reader = XmlReader.Create(file);
            reader.MoveToContent();
            SoundCheck? sounds = reader.Name == "Sounds" ? new SoundCheck(reader.GetAttribute("FolderName") ?? "", hasAsset) : null;
            do
            {
                if (sounds == null) continue;
                foreach (string fault in sounds.FindFaults(reader)) faults.Add(new(file, ((IXmlLineInfo)reader).LineNumber, fault));
            }
            while (reader.Read());
        }
        catch (XmlException failure)
        {
            faults.Add(new(file, Math.Max(failure.LineNumber, 1), failure.Message));
        }
        return faults;
    }
}
