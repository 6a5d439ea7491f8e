namespace Content;

/// <summary>Files that the engine reads as they are.</summary>
sealed class PlainPacker(string type) : IAssetPacker
{
    public AssetData Pack(AssetSource source) => new(type, source.ReadBytes());
}
