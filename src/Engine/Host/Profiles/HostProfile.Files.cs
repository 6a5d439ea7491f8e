using System;
using System.IO;
using System.Text.Json;

namespace Engine;

public sealed partial record HostProfile
{
    static readonly JsonDocumentOptions s_format = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    /// <summary>A phone whose installed package is a real file.</summary>
    public static HostProfile SimulatedAndroid => Load("android");

    /// <summary>Reads a profile that comes with the engine ("android", "linux"), or a file, which gives its name to a profile without one.</summary>
    /// <param name="speaksLikeDesktop">Whether a profile that names no language has that of the desktop; otherwise it speaks English.</param>
    /// <exception cref="InvalidDataException">There is no such profile, or it cannot be read.</exception>
    public static HostProfile Load(string nameOrPath, bool speaksLikeDesktop = false)
    {
        try
        {
            using var stream = typeof(HostProfile).Assembly.GetManifestResourceStream($"Engine.Host.Profiles.{nameOrPath}.json") ?? File.OpenRead(nameOrPath);
            using var text = JsonDocument.Parse(stream, s_format);
            var profile = (HostProfile)ProfileReader.Read(text.RootElement, typeof(HostProfile));
            if (speaksLikeDesktop && !text.RootElement.TryGetProperty("language", out _) && !text.RootElement.TryGetProperty("culture", out _)) profile = DesktopLanguage.ApplyTo(profile);
            return profile.Name != "" ? profile : profile with { Name = Path.GetFileNameWithoutExtension(nameOrPath) };
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or ArgumentException or JsonException)
        {
            throw new InvalidDataException($"The host profile '{nameOrPath}' cannot be read: {failure.Message.TrimEnd('.')}.", failure);
        }
    }
}
