using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// A rectangle whose edges keep their distance from points of the parent's rectangle: each edge is the parent's, taken at the anchor,
/// plus an offset.
/// </summary>
public sealed class RectTransform : Transform
{
    static readonly Vector2 s_middle = new(0.5f, 0.5f);

    [Stored] Vector2 _anchorMin = s_middle;
    [Stored] Vector2 _anchorMax = s_middle;
    [Stored] Vector2 _pivot = s_middle;
    [Stored] Vector2 _anchoredPosition;
    [Stored] Vector2 _sizeDelta = new(100, 100);
    [Stored] bool _fillsMargins;

    /// <summary>The position that the last layout computed. When the transform has another one, the program has set it since.</summary>
    Vector3 _placed;

    public Vector2 anchorMin { get => _anchorMin; set => Change(ref _anchorMin, value); }
    public Vector2 anchorMax { get => _anchorMax; set => Change(ref _anchorMax, value); }
    /// <summary>The point of the rectangle that the position means, and around which it turns; shares of its size.</summary>
    public Vector2 pivot { get => _pivot; set => Change(ref _pivot, value); }
    /// <summary>Position of the pivot, relative to the anchors.</summary>
    public Vector2 anchoredPosition { get => Absorb()._anchoredPosition; set => Change(ref _anchoredPosition, value); }
    /// <summary>The size, less what the anchors span.</summary>
    public Vector2 sizeDelta { get => _sizeDelta; set => Change(ref _sizeDelta, value); }

    /// <summary>For the backgrounds of an overlay: their edges also leave the safe area, in which everything else stands.</summary>
    public bool fillsMargins
    {
        get => _fillsMargins;
        set
        {
            Absorb()._fillsMargins = value;
            Arrange();
        }
    }

    public Vector2 offsetMin
    {
        get => anchoredPosition - Vector2.Scale(_sizeDelta, _pivot);
        set => SetOffsets(value, offsetMax);
    }

    public Vector2 offsetMax
    {
        get => anchoredPosition + Vector2.Scale(_sizeDelta, Vector2.one - _pivot);
        set => SetOffsets(offsetMin, value);
    }

    /// <summary>In the object's own space, where the pivot lies at 0.</summary>
    public Rect rect
    {
        get
        {
            Vector2 size = Vector2.Scale(ParentRect.size, _anchorMax - _anchorMin) + _sizeDelta;
            return new Rect(-Vector2.Scale(size, _pivot), size);
        }
    }

    Rect ParentRect => parent is not RectTransform above ? default : _fillsMargins ? Canvas.FillMargins(above.rect) : above.rect;

    /// <summary>The anchors' point for the pivot, in the parent's space.</summary>
    Vector2 AnchorPoint
    {
        get
        {
            Rect above = ParentRect;
            return above.position + Vector2.Scale(above.size, _anchorMin + Vector2.Scale(_anchorMax - _anchorMin, _pivot));
        }
    }

    internal override void EngineLoaded()
    {
        base.EngineLoaded();
        _placed = localPosition;
    }

    internal override void EngineAwake() => Arrange();

    /// <summary>Puts this and everything below where the anchors say; a position that was set from outside stays.</summary>
    internal void Follow() => Absorb().Arrange();

    void Arrange()
    {
        Vector2 place = AnchorPoint + _anchoredPosition;
        var wanted = new Vector3(place.x, place.y, localPosition.z);
        if (localPosition != wanted) localPosition = wanted;
        _placed = localPosition;
        foreach (Transform child in Children)
        {
            if (child is RectTransform below) below.Follow();
        }
    }

    private protected override void LeaveParent()
    {
        Absorb();
        AbsorbBelow();
    }

    private protected override void JoinParent(bool keepWorld)
    {
        if (keepWorld) TakePosition();
        Arrange();
    }

    void Change(ref Vector2 field, Vector2 value, [CallerMemberName] string property = "")
    {
        Absorb();
        value = value.Or(field, property);
        if (field == value) return;
        AbsorbBelow();
        field = value;
        Arrange();
    }

    void SetOffsets(Vector2 min, Vector2 max)
    {
        Absorb();
        AbsorbBelow();
        _sizeDelta = (max - min).Or(_sizeDelta);
        _anchoredPosition = (min + Vector2.Scale(_sizeDelta, _pivot)).Or(_anchoredPosition);
        Arrange();
    }

    /// <summary>Takes over a position that was set from outside.</summary>
    RectTransform Absorb()
    {
        if (localPosition != _placed) TakePosition();
        return this;
    }

    /// <summary>Before the rectangle changes: a position that was set below is one in the present rectangle.</summary>
    void AbsorbBelow()
    {
        foreach (Transform child in Children)
        {
            if (child is not RectTransform below) continue;
            below.Absorb();
            below.AbsorbBelow();
        }
    }

    void TakePosition()
    {
        _placed = localPosition;
        _anchoredPosition = (new Vector2(_placed.x, _placed.y) - AnchorPoint).Or(_anchoredPosition);
    }
}
