using System;
using System.Buffers;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Security.Cryptography;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Threading;

namespace Engine;

/// <summary>
/// Named numbers and texts in memory, with a file that is read at the first use and written only by <see cref="Save"/>. Several games may share the file:
/// each writes only what it has changed itself. Any thread.
/// </summary>
class ValueStore(Func<string> path)
{
    /// <summary>A whole number, a fraction or a text: one of the three is set.</summary>
    internal readonly record struct Value(int? I = null, float? F = null, string? S = null);

    readonly Lock _lock = new();
    Dictionary<string, Value>? _values;
    /// <summary>What the file does not know yet; null for what was deleted.</summary>
    readonly Dictionary<string, Value?> _changes = [];

    static readonly JsonWriterOptions s_format = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping, Indented = true };

    Dictionary<string, Value> Values => _values ??= Load();

    internal bool Has(string? key)
    {
        lock (_lock) return key != null && Values.ContainsKey(key);
    }

    internal Value Get(string? key)
    {
        lock (_lock) return key != null ? Values.GetValueOrDefault(key) : default;
    }

    internal void Set(string? key, Value value)
    {
        if (key == null) return;
        lock (_lock)
        {
            if (Values.TryGetValue(key, out Value present) && present == value) return;
            Values[key] = value;
            _changes[key] = value;
        }
    }

    internal void Delete(string? key)
    {
        lock (_lock)
        {
            if (key != null && Values.Remove(key)) _changes[key] = null;
        }
    }

    internal void DeleteAll() => DeleteAll("");

    /// <summary>Those whose names begin so.</summary>
    internal void DeleteAll(string prefix)
    {
        lock (_lock)
        {
            foreach (string key in Values.Keys)
            {
                if (key.StartsWith(prefix, StringComparison.Ordinal) && Values.Remove(key)) _changes[key] = null;
            }
        }
    }

    /// <summary>What cannot be written stays in memory and is tried again by the next call.</summary>
    internal void Save()
    {
        lock (_lock)
        {
            if (_changes.Count == 0) return;
            try
            {
                using IDisposable turn = FolderTurn.Wait(Path.GetDirectoryName(path())!);
                Write(path(), Format(Merge()));
                _changes.Clear();
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or CryptographicException)
            {
                Debug.LogError($"The settings were not saved to '{path()}': {failure.Message}");
            }
        }
    }

    /// <summary>Takes in what other games have saved since the first use.</summary>
    internal void Refresh()
    {
        lock (_lock) _values = Merge();
    }

    /// <summary>The file as other games have left it, with the changes of this one.</summary>
    Dictionary<string, Value> Merge()
    {
        Dictionary<string, Value> merged = Load();
        // It was deleted, or is damaged and was put aside: then the memory has the most.
        if (!File.Exists(path())) return Values;
        foreach (var (key, value) in _changes)
        {
            if (value is { } changed) merged[key] = changed;
            else merged.Remove(key);
        }
        return merged;
    }

    protected virtual byte[] Read(string path) => File.ReadAllBytes(path);

    protected virtual void Write(string path, byte[] content) => AtomicFile.Write(path, content);

    Dictionary<string, Value> Load()
    {
        string file = path();
        var values = new Dictionary<string, Value>();
        if (!File.Exists(file)) return values;
        try
        {
            Parse(Read(file), values);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or CryptographicException
            or JsonException or FormatException or InvalidOperationException)
        {
            string kept = file + ".damaged";
            Guard.Run(() => File.Move(file, kept, overwrite: true));
            Debug.LogError($"The settings in '{file}' are damaged ({failure.Message}); {values.Count} could be read, the old file is kept as '{kept}'.");
            foreach (var (name, value) in values) _changes.TryAdd(name, value);
        }
        return values;
    }

    // The file: {"name": {"I": 1}, "name": {"F": 0.5}, "name": {"S": "text"}}. It is written by hand, as the platform's serializer would delay the start.

    static byte[] Format(Dictionary<string, Value> values)
    {
        var text = new ArrayBufferWriter<byte>();
        using (var writer = new Utf8JsonWriter(text, s_format))
        {
            writer.WriteStartObject();
            foreach (var (name, value) in values)
            {
                writer.WriteStartObject(name);
                if (value.I is { } whole) writer.WriteNumber("I", whole);
                if (value.F is { } real && float.IsFinite(real)) writer.WriteNumber("F", real);
                else if (value.F is { } other) writer.WriteString("F", other.ToString(CultureInfo.InvariantCulture));
                if (value.S != null) writer.WriteString("S", value.S);
                writer.WriteEndObject();
            }
            writer.WriteEndObject();
        }
        return text.WrittenSpan.ToArray();
    }

    /// <summary>What stands before a fault is in the values when it is thrown.</summary>
    static void Parse(byte[] text, Dictionary<string, Value> values)
    {
        var json = new Utf8JsonReader(text);
        if (!json.Read() || json.TokenType != JsonTokenType.StartObject) throw new JsonException("no object");
        while (json.Read() && json.TokenType == JsonTokenType.PropertyName)
        {
            string name = json.GetString()!;
            using JsonDocument entry = JsonDocument.ParseValue(ref json);
            values[name] = new Value(
                entry.RootElement.TryGetProperty("I", out JsonElement whole) ? whole.GetInt32() : null,
                entry.RootElement.TryGetProperty("F", out JsonElement real) ? float.Parse(real.ToString(), CultureInfo.InvariantCulture) : null,
                entry.RootElement.TryGetProperty("S", out JsonElement words) ? words.GetString() : null);
        }
        json.Read();
    }
}
