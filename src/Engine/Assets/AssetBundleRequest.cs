using System;

namespace Engine;

/// <summary>An asset being loaded from a bundle. Asked for its result too early it finishes at once.</summary>
public partial class AssetBundleRequest : LoadRequest
{
    readonly AssetLoad? _load;
    readonly Type? _type;

    internal AssetBundleRequest(BundleAsset? asset, Type? type)
    {
        if (asset != null) _load = new AssetLoad(asset);
        _type = type;
        LoadQueue.Current.Add(this);
    }

    /// <summary>Null when the bundle has no such asset of that type.</summary>
    public virtual EngineObject? asset => Result?.Find(_type);

    /// <summary>The asset and its parts, as far as they are of the type.</summary>
    public virtual EngineObject[] allAssets => Result?.FindAll(_type) ?? [];

    LoadedAsset? Result
    {
        get
        {
            Finish();
            return _load?.Result;
        }
    }

    private protected override bool IsReady => _load == null || _load.IsReady;

    private protected override bool Step()
    {
        if (_load == null) return true;
        bool isLast = _load.Step();
        progress = _load.Progress;
        return isLast;
    }

    internal override bool Uses(BundleContents bundle) => _load != null && _load.Uses(bundle);
}
