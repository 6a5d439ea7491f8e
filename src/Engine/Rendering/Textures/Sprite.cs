namespace Engine;

/// <summary>A rectangle of a texture, in pixels from its bottom left.</summary>
public sealed class Sprite : EngineObject
{
    public Texture2D? texture { get; private set; }
    public Rect rect { get; private set; }
    /// <summary>From 0 to 1 across the rectangle.</summary>
    public Vector2 pivot { get; private set; }
    /// <summary>Widths of the parts that do not stretch: left, bottom, right, top.</summary>
    public Vector4 border { get; private set; }
    public float pixelsPerUnit { get; private set; } = 100;

    /// <summary>The rectangle as shares of the texture.</summary>
    internal Rect UV => texture == null
        ? default
        : new Rect(rect.x / texture.width, rect.y / texture.height, rect.width / texture.width, rect.height / texture.height);

    public static Sprite Create(Texture2D texture, Rect rect, Vector2 pivot, float pixelsPerUnit = 100, Vector4 border = default) =>
        new() { texture = texture, rect = rect, pivot = pivot, pixelsPerUnit = pixelsPerUnit, border = border, name = texture != null ? texture.name : "" };
}
