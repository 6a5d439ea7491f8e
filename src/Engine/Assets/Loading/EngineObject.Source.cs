namespace Engine;

public abstract partial class EngineObject
{
    /// <summary>The asset that this object was loaded from; null for what was made at run time.</summary>
    internal LoadedAsset? Source { get; set; }
}
