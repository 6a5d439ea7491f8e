namespace Engine;

public abstract partial class EngineObject
{
    HideFlags _hideFlags;

    public HideFlags hideFlags
    {
        get => _hideFlags;
        set
        {
            bool keep = value.HasFlag(HideFlags.DontUnloadUnusedAsset);
            if (keep != _hideFlags.HasFlag(HideFlags.DontUnloadUnusedAsset)) UnusedAssets.Keep(this, keep);
            _hideFlags = value;
        }
    }

    /// <summary>The asset that this object was loaded from; null for what was made at run time.</summary>
    internal LoadedAsset? Source { get; set; }
}
