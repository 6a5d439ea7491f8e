using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Something seen on a canvas. Its vertices are made anew when they have changed, once per frame.</summary>
[Requires(typeof(RectTransform))]
public abstract class Graphic : Behaviour
{
    bool _isDirty = true, _hasFailed;
    Rect _knownRect;

    public Color color { get; set => Change(ref field, value.Or(field)); } = Color.white;

    /// <summary>Null takes the usual one.</summary>
    public Material? material { get; set => Change(ref field, value); }

    /// <summary>Whether the pointer meets it.</summary>
    public bool raycastTarget { get; set; } = true;

    public RectTransform rectTransform => (RectTransform)transform;

    public Canvas? canvas => GetComponentInParent<Canvas>();

    internal QuadList Quads { get; } = new();

    /// <summary>The innermost mask around it; written when the canvas collects its graphics.</summary>
    internal RectMask? Mask { get; set; }

    /// <summary>That of its canvas, when it was last seen on one: letters are drawn for it.</summary>
    internal float Density { set => Change(ref field, value); } = 1;

    public void MarkVerticesDirty() => _isDirty = true;
    public virtual void MarkLayoutDirty() => _isDirty = true;

    /// <summary>Writes the quads of the graphic for its present size and colour.</summary>
    protected abstract void Populate(QuadList quads);

    /// <summary>From its own space into the window's pixels; asked once for each picture.</summary>
    internal virtual Matrix4x4 FindPoseInWindow() => transform.localToWorldMatrix;

    internal override void EngineLoaded() => MarkVerticesDirty();

    internal override void EngineEnable()
    {
        MarkVerticesDirty();
        GraphicRegistry.MarkChanged(this);
    }

    internal override void EngineDisable() => GraphicRegistry.MarkChanged(this);

    /// <summary>For properties that the vertices depend on.</summary>
    private protected void Change<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value)) return;
        field = value;
        MarkVerticesDirty();
    }

    /// <summary>A graphic whose <see cref="Populate"/> throws stays empty until it changes again; all others are drawn.</summary>
    internal void Rebuild()
    {
        Rect rect = rectTransform.rect;
        if (!_isDirty && rect == _knownRect) return;
        (_isDirty, _knownRect) = (false, rect);
        Quads.Clear();
        try
        {
            Populate(Quads);
            _hasFailed = false;
        }
        catch (Exception failure)
        {
            Quads.Clear();
            // A graphic that changes in every frame would fill the log.
            if (!_hasFailed) Failures.Report(failure, this, nameof(Populate));
            _hasFailed = true;
        }
        Quads.Measure();
    }
}
