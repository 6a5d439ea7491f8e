namespace Engine;

/// <summary>Draws a sprite in the plane of its object.</summary>
public sealed partial class SpriteRenderer : DynamicRenderer
{
    public Sprite? sprite { get; set; }
    public Color color { get; set; } = new(1, 1, 1, 1);
    public bool flipX { get; set; }
    public bool flipY { get; set; }

    private protected override Bounds OwnBounds
    {
        get
        {
            if (sprite == null) return default;
            var box = Corners(sprite);
            return new Bounds(new Vector3(box.x + box.width / 2, box.y + box.height / 2, 0), new Vector3(box.width, box.height, 0));
        }
    }

    internal override void EngineAwake()
    {
        if (Slots.Length == 0) sharedMaterial = DefaultMaterials.Sprite;
    }

    protected internal override void WriteGeometry(Camera camera, GeometryWriter writer)
    {
        if (sprite == null || sprite.texture == null) return;
        writer.Begin(sharedMaterial, sprite.texture);
        Rect box = Corners(sprite), uv = sprite.UV;
        if (flipX) (uv.x, uv.width) = (uv.x + uv.width, -uv.width);
        if (flipY) (uv.y, uv.height) = (uv.y + uv.height, -uv.height);
        Matrix4x4 matrix = transform.localToWorldMatrix;
        Vector3 normal = matrix.MultiplyVector(Vector3.back).normalized;
        var quad = writer.AddQuads(1);
        for (int i = 0; i < 4; i++)
        {
            int right = i >> 1, top = right ^ (i & 1);
            quad[i] = new GeometryVertex
            {
                position = matrix.MultiplyPoint3x4(new Vector3(box.x + box.width * right, box.y + box.height * top, 0)),
                normal = normal,
                color = color,
                uv = new Vector2(uv.x + uv.width * right, uv.y + uv.height * top),
            };
        }
    }

    static Rect Corners(Sprite sprite)
    {
        Rect rect = sprite.rect;
        float scale = 1 / sprite.pixelsPerUnit;
        return new Rect(-sprite.pivot.x * rect.width * scale, -sprite.pivot.y * rect.height * scale, rect.width * scale, rect.height * scale);
    }
}
