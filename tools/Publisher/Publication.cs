using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Modules.PatchSystem;

namespace Publisher;

/// <summary>All resource versions of one package, as the content server offers them.</summary>
sealed class Publication(string package, string updates, string keyFile, string output)
{
    const string Root = "assets/", StateFile = "state", Source = ".lua", Compiled = ".luac";
    static readonly string[] s_platforms = ["Android", "StandaloneLinux64"];

    /// <summary>Whether the output was made from these very files, by this very tool.</summary>
    internal static bool IsCurrent(string package, string updates, string output) =>
        File.Exists($"{output}/{StateFile}") && File.ReadAllText($"{output}/{StateFile}") == StateOf(package, updates);

    /// <summary>Gives the number of the latest version.</summary>
    internal int Write(string data)
    {
        if (Directory.Exists(output)) Directory.Delete(output, true);
        Unpack(data);
        int latest = 1;
        Publish(data, latest);
        foreach (string update in Directory.GetDirectories(updates).OrderBy(static folder => int.Parse(Path.GetFileName(folder))))
        {
            latest = int.Parse(Path.GetFileName(update));
            Apply(update, data);
            Publish(data, latest);
        }
        File.WriteAllText($"{output}/{AssetsVersionManifest.RemoteVersioningFileName}", VersionList(data, latest));
        File.WriteAllText($"{output}/{StateFile}", StateOf(package, updates));
        return latest;
    }

    void Unpack(string data)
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

    /// <summary>Lays the files of an update over the data of the version before.</summary>
    void Apply(string update, string data)
    {
        var list = new CodeList(data);
        foreach (string file in Directory.GetFiles(update, "*", SearchOption.AllDirectories))
        {
            string name = Path.GetRelativePath(update, file).Replace('\\', '/');
            byte[] content = File.ReadAllBytes(file);
            if (name.EndsWith(Source, StringComparison.Ordinal))
            {
                content = ScriptCompiler.Compile(content, name);
                name = Path.ChangeExtension(name, Compiled);
                list.Add(name, content);
            }
            string place = Path.Combine(data, name);
            Directory.CreateDirectory(Path.GetDirectoryName(place)!);
            File.WriteAllBytes(place, content);
        }
        list.Write(keyFile);
    }

    /// <summary>The same file of two versions is kept once.</summary>
    void Publish(string data, int version)
    {
        AssetsVersionManifest manifest = AssetsVersionManifest.Scan(data, out _, version: version) ?? throw new InvalidDataException($"'{package}' holds no data");
        foreach (string platform in s_platforms)
        {
            manifest.platform = platform;
            Directory.CreateDirectory($"{output}/{platform}");
            File.WriteAllText($"{output}/{platform}/{AssetsVersionManifest.FileNameWithoutExtension}_{version}{AssetsVersionManifest.Extension}", RecordJson.Write(manifest, indented: true));
        }
        foreach (AssetsVersionManifest.Asset asset in manifest.assets)
        {
            string place = $"{output}/{asset}";
            Directory.CreateDirectory(Path.GetDirectoryName(place)!);
            File.Copy($"{data}/{asset.fullPath}", place, true);
        }
    }

    /// <summary>For the devices that the package's own settings describe.</summary>
    static string VersionList(string data, int latest)
    {
        JsonNode app = Settings("__builtin__")["app"]!, locale = Settings("Locale")["current"]!;
        string region = locale["region"]!.Text!, server = Settings("Global")["envs"]!["Android"]![region]!["cdn"]!.Text!;
        JsonNode root = JsonNode.NewObject();
        foreach (string platform in s_platforms)
        {
            JsonNode version = Within("appVersion", app["version"]!);
            version["resVersion"] = latest;
            version["assetsRootURL"] = $"{server}/$(PLATFORM)";
            root[platform] = Within(region, Within(locale["languagesMask"]!.Text!, version));
        }
        return root.ToString(pretty: true);

        JsonNode Settings(string name) => JsonNode.Parse(File.ReadAllText($"{data}/{name}.cfg"))!;
    }

    static JsonNode Within(string name, JsonNode node)
    {
        JsonNode parent = JsonNode.NewObject();
        parent[name] = node;
        return parent;
    }

    static string StateOf(string package, string updates)
    {
        var state = new StringBuilder(typeof(Publication).Module.ModuleVersionId.ToString());
        IEnumerable<string> files = Directory.GetFiles(updates, "*", SearchOption.AllDirectories).Order(StringComparer.Ordinal).Prepend(package);
        foreach (FileInfo file in files.Select(static file => new FileInfo(file))) state.Append($"\n{file.FullName} {file.Length} {file.LastWriteTimeUtc.Ticks}");
        return state.ToString();
    }
}
