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

    /// <summary>Without the memory that its next use needs; loading the asset again brings it back.</summary>
    internal virtual bool IsFreed => false;

    /// <summary>For assets that can be read again: drops what is large. The object stays as it is.</summary>
    internal virtual void FreeMemory() { }
}
