using System;
using System.Collections.Generic;
using System.IO;
using System.Text.Json;

namespace Engine;

/// <summary>Everything the program can learn about its host. Data, so that one build runs as any device.</summary>
public sealed record HostProfile
{
    static readonly JsonDocumentOptions s_format = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    public string Name { get; init; } = "";
    /// <summary>The folder in which the other paths lie when they are not absolute.</summary>
    public string Root { get; init; } = "";

    public RuntimePlatform Platform { get; init; } = RuntimePlatform.LinuxPlayer;
    public bool DebugBuild { get; init; }

    public string Identifier { get; init; } = "com.fernhollow.plume";
    /// <summary>The name of the game. Players read it on the window, while it loads and at the login, and its files lie in a folder of that name.</summary>
    public string ProductName { get; init; } = "Plume";
    public string CompanyName { get; init; } = "Fernhollow";
    public string Version { get; init; } = "1.0.0";
    public string BuildGuid { get; init; } = "00000000000000000000000000000000";
    public string[] BuildTags { get; init; } = [];
    public string InstallerName { get; init; } = "";
    public string AbsoluteUrl { get; init; } = "";

    public SystemLanguage Language { get; init; } = SystemLanguage.English;
    /// <summary>Name of the culture, such as "zh-CN".</summary>
    public string Culture { get; init; } = "en-US";
    /// <summary>Two letters.</summary>
    public string Region { get; init; } = "US";

    /// <summary>The package file on a phone, the data folder elsewhere.</summary>
    public string DataPath { get; init; } = "data";
    public string PersistentDataPath { get; init; } = "files";
    public string TemporaryCachePath { get; init; } = "cache";
    /// <summary>For keys only; on no account below the other folders.</summary>
    public string KeyStorePath { get; init; } = "keys";
    /// <summary>"" keeps no log file.</summary>
    public string ConsoleLogPath { get; init; } = "log/console.log";

    public DeviceProfile Device { get; init; } = new();
    public DisplayProfile Display { get; init; } = new();
    public NetworkReachability Network { get; init; } = NetworkReachability.ReachableViaLocalAreaNetwork;
    /// <summary>Host names that lead elsewhere: "name" or "name:port" to "address:port". Web requests and sockets follow it.</summary>
    public Dictionary<string, string> HostNames { get; init; } = [];
    public PermissionProfile Permissions { get; init; } = new();
    public ChannelProfile Channel { get; init; } = new();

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
            profile.Check();
            if (speaksLikeDesktop && !text.RootElement.TryGetProperty("language", out _) && !text.RootElement.TryGetProperty("culture", out _))
                profile = DesktopLanguage.ApplyTo(profile);
            return profile.Name != "" ? profile : profile with { Name = Path.GetFileNameWithoutExtension(nameOrPath) };
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException or ArgumentException or JsonException)
        {
            throw new InvalidDataException($"The host profile '{nameOrPath}' cannot be read: {failure.Message.TrimEnd('.')}.", failure);
        }
    }

    /// <summary>Finds slips that would only show later, far from the profile.</summary>
    void Check()
    {
        if (Display.Margins.Length != 4) throw new JsonException("'margins' are four numbers: left, top, right and bottom");
        foreach (string address in HostNames.Values)
        {
            int colon = address.LastIndexOf(':');
            if (colon >= 0 && !ushort.TryParse(address.AsSpan(colon + 1), out _)) throw new JsonException($"'{address}' does not end with a port");
        }
    }
}
