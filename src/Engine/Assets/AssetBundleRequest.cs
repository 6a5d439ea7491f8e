using System;

namespace Engine;

/// <summary>An asset being loaded from a bundle. Asked for its result too early it finishes at once.</summary>
public class AssetBundleRequest : ResourceRequest
{
    internal AssetBundleRequest(BundleAsset? asset, Type? type) : base(asset, type ?? typeof(EngineObject)) { }

    /// <summary>The asset and its parts, as far as they are of the type.</summary>
    public virtual EngineObject[] allAssets => Result?.FindAll(Type) ?? [];
}
