using System;
using System.IO;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace Engine;

public sealed partial record HostProfile
{
    static readonly JsonSerializerOptions s_format = new()
    {
        PropertyNamingPolicy = JsonNamingPolicy.CamelCase,
        ReadCommentHandling = JsonCommentHandling.Skip,
        AllowTrailingCommas = true,
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
        Converters = { new JsonStringEnumConverter() },
    };

    /// <summary>A phone whose installed package is a real file.</summary>
    public static HostProfile SimulatedAndroid => Load("android");

    /// <summary>Reads a profile that comes with the engine ("android", "linux"), or a file.</summary>
    /// <exception cref="InvalidDataException">There is no such profile, or it cannot be read.</exception>
    public static HostProfile Load(string nameOrPath)
    {
        try
        {
            using var stream = typeof(HostProfile).Assembly.GetManifestResourceStream($"Engine.Host.Profiles.{nameOrPath}.json") ?? File.OpenRead(nameOrPath);
            return JsonSerializer.Deserialize<HostProfile>(stream, s_format)!;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or JsonException)
        {
            throw new InvalidDataException($"The host profile '{nameOrPath}' cannot be read: {failure.Message}", failure);
        }
    }
}
