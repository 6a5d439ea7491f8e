using System;

namespace Engine;

/// <summary>A built-in asset being loaded. A program may derive from it to answer with an asset of its own.</summary>
public class ResourceRequest : LoadRequest
{
    readonly AssetLoad? _load;

    /// <summary>For derived classes that find the asset themselves: the engine loads nothing.</summary>
    protected ResourceRequest() => Type = typeof(EngineObject);

    internal ResourceRequest(BundleAsset? asset, Type type)
    {
        if (asset != null) _load = new AssetLoad(asset);
        Type = type;
        AssetBundle.loadQueue.Add(this);
    }

    /// <summary>Null when there is no such asset of the type.</summary>
    public EngineObject? asset => GetResult();

    private protected Type Type { get; }

    private protected LoadedAsset? Result
    {
        get
        {
            if (_load == null) return null;
            Finish();
            return _load.Result;
        }
    }

    protected virtual EngineObject? GetResult() => Result?.Find(Type);

    private protected override bool IsReady => _load is not { IsReady: false };

    private protected override bool Step()
    {
        if (_load == null) return true;
        bool isLast = _load.Step();
        progress = _load.Progress;
        return isLast;
    }

    internal override bool Uses(BundleContents bundle) => _load != null && _load.Uses(bundle);
}
