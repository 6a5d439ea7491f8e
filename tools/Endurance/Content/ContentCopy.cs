/*
 * Builds a temporary folder with a package and its published updates, either copied from the last
 * build or made anew by the Content and Publisher tools. Offer then publishes further versions
 * there, which a device started with DeviceFor can fetch, and VersionOn tells which of them has
 * arrived. The lists on disk are the only state: methods read them again instead of keeping them.
 * Disposing deletes the folder, so servers that use it should end first.
 */
using System;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using Engine;
using Player.Tests;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Endurance;

/// <summary>A package with its updates as the content server offers them, in a folder of its own, where a check may change them.</summary>
sealed class ContentCopy : IDisposable
{
    /// <summary>
    /// The version whose list ReadList opens, and from which each offer starts.
    /// </summary>
    const int Latest = 2;

    readonly string _folder = Directory.CreateTempSubdirectory("content-").FullName;

    internal string Package => _folder + "/base.apk";

    string Published => _folder + "/published";

    public void Dispose() => Directory.Delete(_folder, true);

    /// <summary>That of the game as it was built last.</summary>
    internal static ContentCopy OfGame()
    {
        var copy = new ContentCopy();
        string built = PlayerProcess.ProgramFolder + "content";
        File.Copy(built + "/base.apk", copy.Package);
        CopyFolder(built + "/published", copy.Published);
        return copy;
    }

    /// <summary>Makes it from the game's sources, after they were changed.</summary>
    /// <param name="change">Gets the folder of the sources.</param>
    internal static ContentCopy Make(Action<string> change)
    {
        var copy = new ContentCopy();
        string root = Path.GetDirectoryName(Game.Script)!, sources = copy._folder + "/sources", key = root + "/game/signing.pem";
        CopyFolder(root + "/content", sources);
        // Works on the copied sources before they are built, so the game's own stay as they are.
        change(sources);
        Run("Content", "build", sources, copy._folder, "--code", PlayerProcess.ProgramFolder.Replace("/src/Player/", "/game/Game.Main/"), "--key", key);
        // Needs the package that the step before has put into the folder.
        Run("Publisher", copy._folder, key, copy.Published);
        return copy;
    }

    /// <summary>The data of the latest version: all files but code, scripts, and the lists that are signed with them.</summary>
    internal string[] DataFiles() =>
    [
        .. ReadList()["assets"]!.AsArray().Select(asset => PathOf(asset!, "")).Order(StringComparer.Ordinal)
            .Where(static path => !path.StartsWith("Images/", StringComparison.Ordinal) && !path.StartsWith("Code", StringComparison.Ordinal)),
    ];

    /// <summary>Offers the latest data once more, as a newer version, with one file changed.</summary>
    internal void Offer(int version, string file = "", Func<byte[], byte[]>? change = null)
    {
        // Starts from version 2 each time, not from the offer before. After Offer(3, file,
        // change), a plain Offer(4) therefore lists the unchanged file again.
        JsonNode list = ReadList();
        list["version"] = version;
        // An empty name matches no asset, since each path has at least a dot; then only the
        // version number changes, and change may be null.
        if (list["assets"]!.AsArray().FirstOrDefault(asset => PathOf(asset!, "") == file) is { } changed)
        {
            // The name of a published file contains its hash, so the old content must be read
            // before md5 is replaced. The new content gets a file of its own beside the old one,
            // which version 2 still lists.
            byte[] content = change!(File.ReadAllBytes($"{Published}/{PathOf(changed, "_" + changed["md5"])}"));
            changed["md5"] = Convert.ToHexStringLower(MD5.HashData(content));
            changed["size"] = content.Length;
            File.WriteAllBytes($"{Published}/{PathOf(changed, "_" + changed["md5"])}", content);
        }
        // The list is written before RemoteVersioning.json names its version, so that a game never
        // learns of a version without a list.
        File.WriteAllText($"{Published}/Android/AssetsVersion_{version}.json", list.ToJsonString());
        JsonNode offers = JsonNode.Parse(File.ReadAllText(Published + "/RemoteVersioning.json"))!;
        offers["Android"]!["Universal"]!["zh-en"]!["resVersion"] = version;
        File.WriteAllText(Published + "/RemoteVersioning.json", offers.ToJsonString());

        string PathOf(JsonNode asset, string suffix) => ContentCopy.PathOf(list, asset, suffix);
    }

    internal HostProfile DeviceFor(ServerProcess server) => HostProfile.SimulatedAndroid with { DataPath = Package, HostNames = server.HostNames };

    /// <summary>The resource version that the player's device has now.</summary>
    internal static int VersionOn(PlayerProcess player)
    {
        string file = $"{player.Home}/plume/{HostProfile.SimulatedAndroid.Name}/files/StreamingAssets/AssetsVersion.json";
        // Without the file no update has been stored yet, which counts as version 1. StoreVersions
        // takes 1 to mean that no update came.
        return File.Exists(file) ? (int)JsonNode.Parse(File.ReadAllText(file))!["version"]! : 1;
    }

    JsonNode ReadList() => JsonNode.Parse(File.ReadAllText($"{Published}/Android/AssetsVersion_{Latest}.json"))!;

    string PathOf(JsonNode asset, string suffix) => PathOf(ReadList(), asset, suffix);

    static string PathOf(JsonNode list, JsonNode asset, string suffix)
    {
        // An asset holds only indexes into the two tables of its list, so it must be resolved with
        // the list it came from.
        string folder = (string)list["pathList"]![(int)asset["path"]!]!, extension = (string)list["extList"]![(int)asset["ext"]!]!;
        // Folder "Images", name "a", suffix "_5f" and extension "png" give "Images/a_5f.png"; an
        // empty folder adds no slash in front.
        return $"{folder}{(folder.Length > 0 ? "/" : "")}{asset["name"]}{suffix}.{extension}";
    }

    static void Run(string tool, params string[] arguments)
    {
        // Expects the tool to be built into the same subfolders below /tools/ as the player below
        // /src/Player/.
        string program = PlayerProcess.ProgramFolder.Replace("/src/Player/", $"/tools/{tool}/") + tool + ".dll";
        using Process process = Process.Start(new ProcessStartInfo("dotnet", [program, .. arguments]) { RedirectStandardOutput = true })!;
        // Empties the pipe before waiting: a tool that fills it would otherwise block, and neither
        // process would end.
        process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        if (process.ExitCode != 0) throw new InvalidOperationException($"{tool} ended with {process.ExitCode}.");
    }

    static void CopyFolder(string from, string to)
    {
        Directory.CreateDirectory(to);
        // Cutting off the length of from leaves the relative path with its slash. All folders are
        // made first, because File.Copy creates none.
        foreach (string folder in Directory.GetDirectories(from, "*", SearchOption.AllDirectories)) Directory.CreateDirectory(to + folder[from.Length..]);
        foreach (string file in Directory.GetFiles(from, "*", SearchOption.AllDirectories)) File.Copy(file, to + file[from.Length..]);
    }
}
