namespace Engine;

/// <summary>Any texture, a render texture too, stretched over the rectangle.</summary>
public sealed partial class RawImage : Graphic
{
    [Stored] Texture? _texture;
    [Stored] Rect _uvRect = new(0, 0, 1, 1);

    public Texture? texture
    {
        get => _texture;
        set
        {
            _texture = value;
            MarkVerticesDirty();
        }
    }

    public Rect uvRect
    {
        get => _uvRect;
        set
        {
            _uvRect = value;
            MarkVerticesDirty();
        }
    }

    protected override void Populate(QuadList quads)
    {
        quads.Begin(material != null ? material : DefaultMaterials.UI, _texture != null ? _texture : Texture2D.white);
        quads.Add(rectTransform.rect, _uvRect, color);
    }
}
