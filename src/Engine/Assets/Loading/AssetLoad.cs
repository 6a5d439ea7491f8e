using System.Collections.Generic;
using System.Threading.Tasks;

namespace Engine;

/// <summary>An asset with everything that it refers to: read ahead on workers, then made into objects one by one, the referred-to first.</summary>
sealed class AssetLoad
{
    readonly List<(BundleAsset Asset, Task<object> Data)> _steps = [];
    /// <summary>Keeps what is ready in memory until the asset that refers to it is there.</summary>
    readonly List<LoadedAsset> _loaded = [];
    int _next;

    internal AssetLoad(BundleAsset asset) => Plan(asset, []);

    /// <summary>Null when the asset could not be read; known when <see cref="Step"/> has answered true.</summary>
    internal LoadedAsset? Result { get; private set; }

    internal float Progress => _steps.Count == 0 ? 0 : (float)_next / _steps.Count;

    internal bool IsReady => _next == _steps.Count || _steps[_next].Data.IsCompleted;

    internal bool Uses(BundleContents bundle) => _steps.Exists(step => step.Asset.Contents == bundle);

    internal bool Step()
    {
        if (_next < _steps.Count)
        {
            var (asset, data) = _steps[_next++];
            Result = asset.Load(data);
            if (Result != null) _loaded.Add(Result);
        }
        return _next == _steps.Count;
    }

    void Plan(BundleAsset asset, HashSet<BundleAsset> seen)
    {
        if (!seen.Add(asset)) return;
        if (asset.Loaded is { IsWhole: true } loaded)
        {
            _loaded.Add(loaded);
            Result = loaded;
            return;
        }
        foreach (string id in asset.Entry.References)
            if (asset.FindReference(id) is { } reference) Plan(reference, seen);
        _steps.Add((asset, Task.Run(asset.Read)));
    }
}
