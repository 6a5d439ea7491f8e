using System;
using System.Collections.Generic;
using System.IO;
using System.Security.Cryptography;
using System.Text.Json;
using System.Threading;

namespace Engine;

/// <summary>Named numbers and texts in memory, with a file that is read at the first use and written only by <see cref="Save"/>. Any thread.</summary>
partial class ValueStore(Func<string> path)
{
    /// <summary>One of the three is set.</summary>
    internal readonly record struct Value(int? I = null, float? F = null, string? S = null);

    readonly Lock _lock = new();
    Dictionary<string, Value>? _values;
    bool _isChanged;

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
            Values[key] = value;
            _isChanged = true;
        }
    }

    internal void Delete(string? key)
    {
        lock (_lock) _isChanged |= key != null && Values.Remove(key);
    }

    internal void DeleteAll() => DeleteAll("");

    /// <summary>Those whose names begin so.</summary>
    internal void DeleteAll(string prefix)
    {
        lock (_lock)
        {
            foreach (string key in Values.Keys)
            {
                if (key.StartsWith(prefix, StringComparison.Ordinal)) _isChanged |= Values.Remove(key);
            }
        }
    }

    /// <summary>What cannot be written stays in memory and is tried again by the next call.</summary>
    internal void Save()
    {
        lock (_lock)
        {
            if (!_isChanged) return;
            try
            {
                Write(path(), Format(Values));
                _isChanged = false;
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or CryptographicException)
            {
                Debug.LogError($"The settings were not saved to '{path()}': {failure.Message}");
            }
        }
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
            _isChanged = values.Count > 0;
        }
        return values;
    }
}
