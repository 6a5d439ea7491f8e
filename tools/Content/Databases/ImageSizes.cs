/*
 * Unpacks each bundled texture just to read its width and height, and writes them to one JSON
 * object beside the root that its keys leave out.
 */
using System.Collections.Generic;
using System.Linq;
using System.Text.Json;
using Engine;

namespace Content;

/// <summary>The size of every picture in bundles, so that nobody loads one to learn it.</summary>
static class ImageSizes
{
    const string Root = "Assets/";

    internal static void AddTo(Package package, BundleSet bundles)
    {
        var members = new Dictionary<string, object> { ["root"] = Root };
        foreach (PackedAsset picture in bundles.All.SelectMany(static bundle => bundle.Assets).Where(static asset => asset.Entry.Type == nameof(Texture2D)))
        {
            PackedImage image = PackedImage.Read(BundleFile.Unpack(picture.Entry, picture.Data.ToArray()));
            // The cut is right for both kinds of bundle, since BundleSet has already moved
            // "Bundles/" paths below "Assets/Resources/": "Assets/UI/a.png" becomes "UI/a.png".
            members[picture.Entry.Path[Root.Length..]] = new[] { image.Width, image.Height };
        }
        package.Add("ImageInfo.json", JsonSerializer.SerializeToUtf8Bytes(members));
    }
}
