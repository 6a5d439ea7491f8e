using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Assets that an authoring tool keeps together with their paths.</summary>
public class GOU_AssetsGroup : DataAsset
{
    [Stored] Asset[]? m_assets;

    public struct Asset
    {
        public EngineObject? asset;
        public AssetReferencePath assetPath;

        public readonly LoaderType loaderType => assetPath.loaderType;
    }

    public TArrayView<Asset> assets => m_assets ?? [];
}
