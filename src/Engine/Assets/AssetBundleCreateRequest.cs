using System;
using System.Threading;
using System.Threading.Tasks;

namespace Engine;

/// <summary>A bundle being opened. Asked for its bundle too early it finishes at once.</summary>
public class AssetBundleCreateRequest : LoadRequest
{
    readonly Lazy<BundleContents?> _contents;
    readonly Task _work;
    AssetBundle? _bundle;
    bool _isTaken, _isCancelled;

    internal AssetBundleCreateRequest(Func<BundleContents?> open)
    {
        _contents = new Lazy<BundleContents?>(open, LazyThreadSafetyMode.ExecutionAndPublication);
        _work = Task.Run(() => _contents.Value);
        AssetBundle.loadQueue.Add(this);
    }

    /// <summary>Null when the data is no whole bundle.</summary>
    public virtual AssetBundle? assetBundle
    {
        get
        {
            Finish();
            _isTaken = true;
            return _bundle;
        }
    }

    /// <summary>Says that nobody wants the bundle any more: it closes, unless somebody has taken it. The request counts as done.</summary>
    public void Cancel()
    {
        if (_isTaken || _isCancelled) return;
        _isCancelled = true;
        if (!isDone) _work.ContinueWith(_ => _contents.Value?.File.Dispose(), TaskScheduler.Default);
        if (_bundle is { } bundle) bundle.Unload(false);
        _bundle = null;
        Complete();
    }

    private protected override bool IsReady => _work.IsCompleted;

    private protected override bool Step()
    {
        if (_contents.Value is { } contents) _bundle = new AssetBundle(contents);
        return true;
    }
}
