using Engine;

namespace Morvek.Core.Gfx;

/// <summary>Names one object for all copies of a template: they refer to the same handle, not each to its own.</summary>
public sealed class ExternalEngineObject : DataAsset
{
    [NotStored] public EngineObject? reference;
}
