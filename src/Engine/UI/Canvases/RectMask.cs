namespace Engine;

/// <summary>Cuts what lies below it to its own rectangle, however either is turned; a mask inside another one shows what both leave.</summary>
[Requires(typeof(RectTransform))]
public sealed class RectMask : Behaviour
{
    /// <summary>The mask around this one; written when the canvas collects its graphics.</summary>
    internal RectMask? Outer { get; set; }

    internal override void EngineEnable() => GraphicRegistry.MarkChanged();
    internal override void EngineDisable() => GraphicRegistry.MarkChanged();
}
