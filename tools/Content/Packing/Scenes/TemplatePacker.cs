/*
 * Packs the document, then reads the result into an ObjectList for its checks and refuses a
 * template without objects. The packed data itself is returned unchanged.
 */
using Engine;

namespace Content;

/// <summary>Templates: documents whose objects fit together.</summary>
sealed class TemplatePacker : IAssetPacker
{
    readonly DocumentPacker _documents = new(nameof(GameObject), ObjectList.Sections);

    public AssetData Pack(AssetSource source)
    {
        AssetData packed = _documents.Pack(source);
        var objects = new ObjectList(source, System.Text.Json.Nodes.JsonNode.Parse(packed.Bytes.Span));
        if (objects.All.Length == 0) throw source.Fault(1, "there is no object in \"objects\"");
        return packed;
    }
}
