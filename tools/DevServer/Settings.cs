using System;
using System.IO;
using System.Text;
using System.Text.Json;

namespace DevServer;

/// <summary>What the servers share with the game: it stands in the settings of the game's package.</summary>
sealed class Settings
{
    readonly JsonElement _settings;

    Settings(JsonElement settings) => _settings = settings;

    /// <summary>Reads the settings. Null for a package that is missing or damaged, which the terminal tells.</summary>
    internal static Settings? TryRead(ContentFiles content)
    {
        try
        {
            ReadOnlySpan<byte> text = content.Read("__builtin__.cfg") ?? "{}"u8.ToArray();
            // Some editors begin a file with a mark that tells its encoding.
            if (text.StartsWith(Encoding.UTF8.Preamble)) text = text[Encoding.UTF8.Preamble.Length..];
            return new Settings(JsonElement.Parse(text));
        }
        catch (Exception failure) when (failure is IOException or InvalidDataException or JsonException)
        {
            Console.Error.WriteLine($"The development server cannot read the game's package: {failure.Message}");
            return null;
        }
    }

    /// <summary>The text of a setting; empty without one.</summary>
    internal string Find(string section, string name)
    {
        if (_settings.ValueKind != JsonValueKind.Object || !_settings.TryGetProperty(section, out JsonElement found)) return "";
        if (found.ValueKind == JsonValueKind.Object && !found.TryGetProperty(name, out found)) return "";
        if (found.ValueKind == JsonValueKind.String) return found.GetString()!;
        Console.Error.WriteLine($"The development server goes on without {section}.{name} of __builtin__.cfg, which is no text: {found}");
        return "";
    }
}
