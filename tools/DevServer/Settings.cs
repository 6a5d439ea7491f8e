using System;
using System.Text.Json;

namespace DevServer;

/// <summary>What the servers share with the game: it stands in the settings of the game's package.</summary>
sealed class Settings : IDisposable
{
    readonly JsonDocument _settings;

    internal Settings(ContentFiles content) => _settings = JsonDocument.Parse(content.Read("__builtin__.cfg") ?? "{}"u8.ToArray());

    public void Dispose() => _settings.Dispose();

    /// <summary>Empty when there is none.</summary>
    internal string Find(string section, string name) =>
        _settings.RootElement.TryGetProperty(section, out JsonElement found) && found.TryGetProperty(name, out JsonElement value) ? value.GetString() ?? "" : "";
}
