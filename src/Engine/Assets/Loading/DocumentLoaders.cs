/*
 * Loads the assets that are packed as object documents: templates, data assets and scenes. The
 * shared Decode parses the document on any thread, and each Load then makes objects from it on the
 * main thread.
 */
namespace Engine;

abstract class DocumentLoader : IAssetLoader
{
    public object Decode(byte[] data, string path) => ObjectDocument.Parse(data, path);

    public abstract void Load(AssetReader asset);
}

/// <summary>Trees of objects that are cloned, never woken themselves.</summary>
sealed class TemplateLoader : DocumentLoader
{
    public override void Load(AssetReader asset)
    {
        var document = (ObjectDocument)asset.Content;
        document.IsInstalled = asset.IsInstalled;
        // Added before Fill, which may load other assets: one that refers back to this template
        // then finds it already there.
        asset.Add(document.CreateTemplate());
        document.Fill(asset);
    }
}

sealed class DataAssetLoader : DocumentLoader
{
    public override void Load(AssetReader asset)
    {
        var document = (ObjectDocument)asset.Content;
        asset.Add(document.CreateData());
        document.Fill(asset);
    }
}

/// <summary>The scene manager makes the objects when the scene opens.</summary>
sealed class SceneLoader : DocumentLoader
{
    /// <summary>
    /// Nothing is filled here; the document is handed on together with the reader.
    /// </summary>
    public override void Load(AssetReader asset) => asset.Add(new SceneDocument((ObjectDocument)asset.Content, asset));
}
