using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using Languages = Morvek.Localization.Localization.Helper;

namespace Publisher;

/// <summary>All resource versions of a game, as the content server offers them.</summary>
/// <param name="packages">The installed package, which is version 1, and "updates/N.apk" for each later one.</param>
sealed class Publication(string packages, string keyFile, string output)
{
    const string Root = "assets/", StateFile = "state", Source = ".lua", Compiled = ".luac";
    static readonly string[] s_platforms = ["Android", "StandaloneLinux64"];

    /// <summary>
    /// The files of the package that belong to no resource version, by name. Scripts of an update that differ are compiled, and signed; of all others games
    /// keep what was installed.
    /// </summary>
    readonly Dictionary<string, byte[]> _installed = [];

    /// <summary>By what installed games look for updates: the regions and languages in the settings of all versions.</summary>
    readonly HashSet<(string Region, string Languages)> _locales = [];

    /// <summary>Faults of the sources. With any, the output is not marked as complete, and the next run makes it anew.</summary>
    internal List<string> Faults { get; } = [];

    /// <summary>Whether the output was made from these very files, by this very tool.</summary>
    internal static bool IsCurrent(string packages, string output) =>
        File.Exists($"{output}/{StateFile}") && File.ReadAllText($"{output}/{StateFile}") == StateOf(packages);

    /// <summary>Writes all versions, and returns the number of the latest.</summary>
    /// <param name="work">An empty folder for temporary files.</param>
    internal int Write(string work)
    {
        if (Directory.Exists(output)) Directory.Delete(output, true);
        int latest = 0;
        string application = "", server = "";
        foreach (var (version, package) in FindVersions(packages))
        {
            string data = Path.Combine(work, $"{latest = version}");
            Unpack(package, data);
            // An update does not change the program's own version.
            if (version == 1) application = Setting("__builtin__.cfg", "app/version");
            string region = Setting("Locale.cfg", "current/region");
            _locales.Add((region, Setting("Locale.cfg", "current/languagesMask")));
            _locales.Add(ReadLocale(data));
            // The settings can be the same for all platforms, and for all regions.
            server = Setting("Global.cfg", $"envs/Android/{region}/cdn", $"envs/{region}/cdn", "envs/cdn");
            CompileScripts(data, version);
            OfferServers(data);
            Publish(data, version);
        }
        if (Faults.Count > 0) return latest;
        File.WriteAllText($"{output}/{AssetsVersionManifest.RemoteVersioningFileName}", VersionList(application, latest, server));
        File.WriteAllText($"{output}/{StateFile}", StateOf(packages));
        return latest;

        // The first of the paths that the file has.
        string Setting(string file, params ReadOnlySpan<string> paths)
        {
            JsonNode? settings = JsonNode.Parse(File.ReadAllText($"{work}/{latest}/{file}"));
            foreach (string path in paths)
            {
                if (Config.TryGetValue(settings, path)?.Text is { } value) return value;
            }
            throw new InvalidDataException($"resource version {latest}: {file} has no \"{paths[0]}\", without which games find no update");
        }
    }

    /// <summary>In the words in which a game with this data asks: languages that its region does not have are left out.</summary>
    static (string Region, string Languages) ReadLocale(string data)
    {
        StreamingAssetsLoader.streamingAssetsPathOverride = data;
        Locale.ReadInstalledLocaleInfo(out LocaleInfo locale);
        StreamingAssetsLoader.streamingAssetsPathOverride = null;
        return (locale.region.ToString(), Languages.ConvertLanguageMaskToTag(locale.languagesMask));
    }

    /// <summary>Games ask for the servers before they ask for an update: all get the latest list, whatever version they have.</summary>
    void OfferServers(string data)
    {
        const string List = "ServerList.json";
        Directory.CreateDirectory(output);
        if (File.Exists($"{data}/{List}")) File.Copy($"{data}/{List}", $"{output}/{List}", overwrite: true);
    }

    static IEnumerable<(int Version, string Package)> FindVersions(string packages)
    {
        string updates = $"{packages}/updates";
        string[] found = Directory.Exists(updates) ? Directory.GetFiles(updates, "*.apk") : [];
        return found.Select(static file => (Version: int.Parse(Path.GetFileNameWithoutExtension(file)), file))
            .Append((Version: 1, file: $"{packages}/base.apk")).OrderBy(static package => package.Version);
    }

    static void Unpack(string package, string data)
    {
        using ZipArchive archive = ZipFile.OpenRead(package);
        foreach (ZipArchiveEntry entry in archive.Entries)
        {
            if (!entry.FullName.StartsWith(Root, StringComparison.Ordinal) || entry.FullName.StartsWith(Root + "engine/", StringComparison.Ordinal)) continue;
            string file = Path.Combine(data, entry.FullName[Root.Length..]);
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            entry.ExtractToFile(file);
        }
    }

    /// <summary>
    /// Compiles the scripts, so that their faults are found now. Into an update go only those that differ from the package's. Lua files that the game reads
    /// as text, such as settings, stay as they are.
    /// </summary>
    void CompileScripts(string data, int version)
    {
        var list = new CodeList(data);
        string sources = $"content/{(version == 1 ? "" : $"Updates/{version}/")}StreamingAssets/";
        foreach (string file in Directory.GetFiles(data, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            string name = Path.GetRelativePath(data, file).Replace('\\', '/');
            if (AssetsVersionManifest.IsVersioned(name)) continue;
            byte[] source = File.ReadAllBytes(file);
            if (_installed.TryGetValue(name, out byte[]? installed) && installed.AsSpan().SequenceEqual(source)) continue;
            if (version == 1) _installed[name] = source;
            if (!name.EndsWith(Source, StringComparison.Ordinal))
            {
                if (version > 1) Faults.Add($"{sources}{name}(1): error: no update brings this file; games keep what was installed");
                continue;
            }
            if (!ScriptCompiler.TryCompile(source, name, out byte[] code, out string fault)) Faults.Add(sources + fault);
            if (version == 1) continue;
            string compiled = Path.ChangeExtension(name, Compiled);
            File.WriteAllBytes(Path.Combine(data, compiled), code);
            list.Add(compiled, code);
        }
        if (version > 1) list.Write(keyFile);
    }

    /// <summary>Writes the version's manifest, and moves its files to names with their digests: a file that two versions share is kept once.</summary>
    void Publish(string data, int version)
    {
        AssetsVersionManifest manifest = AssetsVersionManifest.Scan(data, out _, version: version)
            ?? throw new InvalidDataException($"resource version {version} holds no data");
        foreach (string platform in s_platforms)
        {
            manifest.platform = platform;
            Directory.CreateDirectory($"{output}/{platform}");
            File.WriteAllText($"{output}/{platform}/{AssetsVersionManifest.FileNameWithoutExtension}_{version}{AssetsVersionManifest.Extension}",
                RecordJson.Write(manifest, indented: true));
        }
        foreach (AssetsVersionManifest.Asset asset in manifest.assets)
        {
            string place = $"{output}/{asset}";
            Directory.CreateDirectory(Path.GetDirectoryName(place)!);
            if (!File.Exists(place)) File.Move($"{data}/{asset.fullPath}", place);
        }
    }

    /// <summary>The list of versions, which offers the latest one to all games, each in the words in which they ask.</summary>
    string VersionList(string application, int latest, string server)
    {
        JsonNode root = JsonNode.NewObject();
        foreach (string platform in s_platforms)
        {
            JsonNode regions = root[platform] = JsonNode.NewObject();
            foreach ((string region, string languages) in _locales)
            {
                JsonNode version = JsonNode.NewObject();
                version["appVersion"] = PatchSystem.GetFixedAppVersion(application);
                version["resVersion"] = latest;
                version["assetsRootURL"] = $"{server}/$(PLATFORM)";
                JsonNode offers = regions[region] ??= JsonNode.NewObject();
                offers[Languages.ConvertLanguageMaskToTag(Languages.ConvertLanguageTagToMask(languages))] = version;
            }
        }
        return root.ToString(pretty: true);
    }

    static string StateOf(string packages)
    {
        var state = new StringBuilder(ToolVersion.Current);
        foreach (FileInfo file in FindVersions(packages).Select(static version => new FileInfo(version.Package)))
            state.Append($"\n{file.Name} {file.Length} {file.LastWriteTimeUtc.Ticks}");
        return state.ToString();
    }
}
