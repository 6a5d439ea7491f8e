/*
 * Without a Decode of its own, it gets the packed bytes unchanged.
 */
namespace Engine;

sealed class TextLoader : IAssetLoader
{
    public void Load(AssetReader asset) => asset.Add(new TextAsset(asset.Data));
}
