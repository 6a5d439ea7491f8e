using System;
using System.Threading;
using System.Threading.Tasks;

namespace Engine;

/// <summary>A bundle being opened. Asked for its bundle too early it finishes at once.</summary>
public partial class AssetBundleCreateRequest : LoadRequest
{
    readonly Lazy<BundleContents?> _contents;
    readonly Task _work;
    AssetBundle? _bundle;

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
            return _bundle;
        }
    }

    /// <summary>Gives the request up: no bundle comes of it, and its stream can be ended at once.</summary>
    public void Cancel()
    {
        if (isDone) return;
        _work.ContinueWith(static (_, contents) => ((Lazy<BundleContents?>)contents!).Value?.File.Dispose(), _contents, TaskScheduler.Default);
        Complete();
    }

    private protected override bool IsReady => _work.IsCompleted;

    private protected override bool Step()
    {
        if (_contents.Value is { } contents) _bundle = new AssetBundle(contents);
        return true;
    }
}
