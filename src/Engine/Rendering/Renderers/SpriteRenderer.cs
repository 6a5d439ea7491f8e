namespace Engine;

public sealed partial class SpriteRenderer : Renderer
{
    public Sprite? sprite { get; set; }
    public Color color { get; set; } = new(1, 1, 1, 1);
    public bool flipX { get; set; }
    public bool flipY { get; set; }
}
