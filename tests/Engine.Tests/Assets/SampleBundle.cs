/*
 * Packs texts and links into bundles in memory, so that tests need no content build. The id of an
 * entry is its path with "id of " before it, and a link holds the id of its target both as its
 * reference and as its data.
 */
using System.Text;

namespace Engine.Tests;

/// <summary>Small bundles of texts, and of links to other assets.</summary>
static class SampleBundle
{
    /// <summary>
    /// Runs before the first use of a static member here, so the loader is known before any bundle
    /// made by this class is opened.
    /// </summary>
    static SampleBundle() => AssetLoaders.ByType[nameof(Link)] = new LinkLoader();

    internal static byte[] Make(params (string Path, string Text)[] texts)
    {
        var writer = new BundleWriter();
        foreach (var (path, text) in texts) writer.Add(new BundleEntry(path, nameof(TextAsset), "id of " + path), Encoding.UTF8.GetBytes(text));
        return writer.ToArray();
    }

    internal static byte[] MakeLink(string path, string target)
    {
        var writer = new BundleWriter();
        writer.Add(new BundleEntry(path, nameof(Link), "id of " + path) { References = ["id of " + target] }, Encoding.UTF8.GetBytes("id of " + target));
        return writer.ToArray();
    }

    internal static AssetBundle Open(params (string Path, string Text)[] texts) => AssetBundle.LoadFromMemory(Make(texts))!;

    /// <summary>
    /// Null means that the asset was not found; an empty text comes back as an empty string.
    /// </summary>
    internal static string? Read(this AssetBundle bundle, string path) => bundle.LoadAsset<TextAsset>(path) is { } asset ? asset.text : null;

    /// <summary>An asset that refers to one other.</summary>
    internal sealed class Link : EngineObject
    {
        internal EngineObject? Target;
    }

    sealed class LinkLoader : IAssetLoader
    {
        public void Load(AssetReader asset)
        {
            var link = new Link();
            asset.Add(link);
            // The data of a link is nothing but the id of its target.
            link.Target = asset.Resolve(Encoding.UTF8.GetString(asset.Data));
        }
    }
}
