using Engine;

namespace Content;

/// <summary>Templates: documents whose objects fit together.</summary>
sealed class TemplatePacker : IAssetPacker
{
    readonly DocumentPacker _documents = new(nameof(GameObject));

    public AssetData Pack(AssetSource source)
    {
        AssetData packed = _documents.Pack(source);
        _ = new ObjectList(source, System.Text.Json.Nodes.JsonNode.Parse(packed.Bytes.Span));
        return packed;
    }
}
