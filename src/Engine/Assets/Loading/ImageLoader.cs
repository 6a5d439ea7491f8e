/*
 * Decodes a packed picture on any thread, then makes its texture and sprites on the main thread.
 * Objects that outlived an earlier load are kept, so references to them stay valid, and only what
 * is missing or freed is made again.
 */
namespace Engine;

/// <summary>A texture, with its sprites as parts.</summary>
sealed class ImageLoader : IAssetLoader
{
    public object Decode(byte[] data, string path) => PackedImage.Read(data);

    public void Load(AssetReader asset)
    {
        var image = (PackedImage)asset.Content;
        var texture = asset.Living<Texture2D>() ?? MakeTexture(asset, image);
        if (texture.IsFreed) texture.Refill(image.Pixels.Span);
        // A sprite just added counts as living too, so of two with the same name only the first is
        // made.
        foreach (var sprite in image.Sprites)
            if (asset.Living<Sprite>(sprite.Name) == null)
            {
                var made = Sprite.Create(texture, sprite.Rect, sprite.Pivot, sprite.PixelsPerUnit, sprite.Border);
                made.name = sprite.Name;
                asset.Add(made, sprite.Name);
            }
    }

    static Texture2D MakeTexture(AssetReader asset, PackedImage image)
    {
        var texture = new Texture2D(image.Width, image.Height, image.Format, image.Mipmaps)
        {
            wrapMode = image.Wrap, filterMode = image.Filter, anisoLevel = image.Anisotropy,
        };
        asset.Add(texture);
        texture.LoadRawData(image.Pixels.Span);
        // The packed pixels already hold all levels, so none are generated.
        texture.Apply(mipmaps: false, noLongerReadable: !image.Readable);
        return texture;
    }
}
