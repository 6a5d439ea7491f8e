namespace Engine;

/// <summary>Cuts what lies below it to its own rectangle. Turned objects are not cut.</summary>
[Requires(typeof(RectTransform))]
public sealed partial class RectMask : Behaviour
{
    internal override void EngineEnable() => GraphicRegistry.MarkChanged();
    internal override void EngineDisable() => GraphicRegistry.MarkChanged();

    /// <summary>The rectangle as seen by a graphic, in that one's space.</summary>
    internal Rect In(Matrix4x4 graphicFromWorld)
    {
        Rect own = ((RectTransform)transform).rect;
        Matrix4x4 way = graphicFromWorld * transform.localToWorldMatrix;
        Vector3 a = way.MultiplyPoint3x4(new Vector3(own.xMin, own.yMin, 0)), b = way.MultiplyPoint3x4(new Vector3(own.xMax, own.yMax, 0));
        return Rect.MinMaxRect(a.x, a.y, b.x, b.y);
    }
}
