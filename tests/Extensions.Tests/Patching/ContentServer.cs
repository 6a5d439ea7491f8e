/*
 * Builds a small download server in memory for the update tests. The constructor writes the given
 * files to a temporary folder, has a manifest scanned from it, keeps the bytes by request path and
 * deletes the folder again. `Answer` then serves from `_files` alone, so what a test changes
 * through `Manifest`, `Versions` or `Raise` counts from the next request on. It also notes the
 * paths in `_requests`, which `TakeRequests` reads and empties.
 */
using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Net;
using System.Text;
using System.Threading.Tasks;
using Engine;
using Morvek.Modules.PatchSystem;

namespace Extensions.Tests.Patching;

/// <summary>Serves one resource version, and knows what it was asked for.</summary>
sealed class ContentServer : IDisposable
{
    const string Root = "/StandaloneLinux64/r2/";

    readonly Dictionary<string, byte[]> _files = [];
    readonly LocalServer _server;

    internal ContentServer(params (string Path, string Content)[] files)
    {
        _server = new LocalServer(Answer);
        string folder = Directory.CreateTempSubdirectory("content-").FullName;
        foreach ((string path, string content) in files) Write(folder, path, content);
        AssetsVersionManifest manifest = AssetsVersionManifest.Scan(folder, out _, version: 2)!;
        manifest.platform = "StandaloneLinux64";
        // The key is the asset's string form, which carries the hash of the content; the bytes
        // come from the plain path on disk.
        foreach (AssetsVersionManifest.Asset asset in manifest.assets) _files[Root + asset] = File.ReadAllBytes($"{folder}/{asset.fullPath}");
        Directory.Delete(folder, true);
        Manifest = RecordJson.Write(manifest);
        Versions = $$"""
            { "StandaloneLinux64": { "Universal": { "zh": { "appVersion": "1.0.0", "resVersion": 2, "assetsRootURL": "{{_server.Url}}/$(PLATFORM)/r2/" } } } }
            """;
    }

    internal string Url => _server.Url;

    internal string Manifest
    {
        get => Encoding.UTF8.GetString(_files[Root + "AssetsVersion_2.json"]);
        set => _files[Root + "AssetsVersion_2.json"] = Encoding.UTF8.GetBytes(value);
    }

    internal string Versions
    {
        get => Encoding.UTF8.GetString(_files["/RemoteVersioning.json"]);
        set => _files["/RemoteVersioning.json"] = Encoding.UTF8.GetBytes(value);
    }

    /// <summary>Offers the same files as the version after.</summary>
    /// <param name="isOffered">Whether the list of versions names it.</param>
    internal void Raise(bool isOffered = true)
    {
        // List 2 stays beside the new one, and the files keep their "r2" address. The manifest has
        // no blanks after its colons but `Versions` has, hence the two search texts; a text that
        // is not found changes nothing.
        _files[Root + "AssetsVersion_3.json"] = Encoding.UTF8.GetBytes(Manifest.Replace("\"version\":2", "\"version\":3"));
        if (isOffered) Versions = Versions.Replace("\"resVersion\": 2", "\"resVersion\": 3");
    }

    /// <summary>Since the last question, in the order of their names, below the version's address; the list of versions is "".</summary>
    internal string[] TakeRequests()
    {
        // Sorted by the whole path before that is cut, so the list of versions comes first: "/R"
        // lies before "/S".
        string[] paths =
            [.. _requests.Order(StringComparer.Ordinal).Select(static path => path.StartsWith(Root, StringComparison.Ordinal) ? path[Root.Length..] : "")];
        _requests.Clear();
        return paths;
    }

    readonly ConcurrentQueue<string> _requests = new();

    public void Dispose() => _server.Dispose();

    internal static void Write(string folder, string path, string content)
    {
        string file = Path.Combine(folder, path);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllText(file, content);
    }

    async Task Answer(HttpListenerContext context)
    {
        // Unescaped once, so that "%2541" in the address finds the file with "%41" in its name.
        string path = Uri.UnescapeDataString(context.Request.Url!.AbsolutePath);
        // Noted before the lookup, so a path that gets a 404 counts as well.
        _requests.Enqueue(path);
        if (_files.TryGetValue(path, out byte[]? file)) await context.Response.OutputStream.WriteAsync(file);
        else context.Response.StatusCode = 404;
        context.Response.Close();
    }
}
