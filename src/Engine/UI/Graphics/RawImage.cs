namespace Engine;

/// <summary>Any texture, a render texture too, stretched over the rectangle.</summary>
public sealed class RawImage : Graphic
{
    public Texture? texture { get; set => Change(ref field, value); }

    public Rect uvRect { get; set => Change(ref field, value.Or(field)); } = new(0, 0, 1, 1);

    protected override void Populate(QuadList quads)
    {
        quads.Begin(material != null ? material : DefaultMaterials.UI, texture != null ? texture : Texture2D.white);
        quads.Add(rectTransform.rect, uvRect, color);
    }
}
