namespace Engine;

/// <summary>
/// Makes the objects of one kind of asset from their packed bytes. To add a kind, write a class that implements this and name it in
/// <see cref="AssetLoaders"/>; its counterpart in the content tool implements IAssetPacker and writes the bytes.
/// </summary>
interface IAssetLoader
{
    /// <summary>Any thread. Work that touches nothing else of the engine; the result becomes <see cref="AssetReader.Content"/>.</summary>
    object Decode(byte[] data, string path) => data;

    /// <summary>
    /// Main thread. Hands every object to <see cref="AssetReader.Add"/>, the main one first, before it reads references: two assets may
    /// refer to each other.
    /// </summary>
    void Load(AssetReader asset);
}
