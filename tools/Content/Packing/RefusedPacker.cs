/*
 * Turns each pack request into a fault that ends with the given advice.
 */
namespace Content;

sealed class RefusedPacker(string advice) : IAssetPacker
{
    public AssetData Pack(AssetSource source) => throw source.Fault(1, $"files of this kind cannot be packed; {advice}");
}
