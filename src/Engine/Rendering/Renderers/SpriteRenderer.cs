namespace Engine;

/// <summary>Draws a sprite in the plane of its object.</summary>
public sealed class SpriteRenderer : DynamicRenderer
{
    public Sprite? sprite { get; set; }
    public Color color { get; set => field = value.Or(field); } = new(1, 1, 1, 1);
    public bool flipX { get; set; }
    public bool flipY { get; set; }

    private protected override Bounds OwnBounds
    {
        get
        {
            if (sprite == null) return default;
            var box = Corners;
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
        Rect box = Corners, uv = sprite.UV;
        if (flipX) (uv.x, uv.width) = (uv.x + uv.width, -uv.width);
        if (flipY) (uv.y, uv.height) = (uv.y + uv.height, -uv.height);
        GetPlace(out Matrix4x4 matrix, out _);
        Vector3 normal = matrix.MultiplyVector(Vector3.back).normalized;
        // The corners of a mirrored sprite are written in the opposite order, so that they still run clockwise as seen from its front.
        int turn = matrix.determinant < 0 ? 3 : 0;
        var quad = writer.AddQuads(1);
        for (int i = 0; i < 4; i++)
        {
            int right = i >> 1, top = right ^ (i & 1);
            quad[i ^ turn] = new GeometryVertex
            {
                position = matrix.MultiplyPoint3x4(new Vector3(box.x + box.width * right, box.y + box.height * top, 0)),
                normal = normal,
                color = color,
                uv = new Vector2(uv.x + uv.width * right, uv.y + uv.height * top),
            };
        }
    }

    /// <summary>What is flipped is mirrored at the pivot: a figure that turns round stays where it stands.</summary>
    Rect Corners
    {
        get
        {
            float width = sprite!.rect.width / sprite.pixelsPerUnit, height = sprite.rect.height / sprite.pixelsPerUnit;
            Vector2 pivot = new(flipX ? 1 - sprite.pivot.x : sprite.pivot.x, flipY ? 1 - sprite.pivot.y : sprite.pivot.y);
            return new Rect(-pivot.x * width, -pivot.y * height, width, height);
        }
    }
}
