/*
 * Fills a rectangle with a sprite or a plain colour. Graphic.Rebuild calls Populate after a
 * property or the rectangle has changed; it opens one run of quads, adds a single quad or up to
 * nine, and cuts them to the filled share last.
 */
using System;

namespace Engine;

/// <summary>A sprite stretched over the rectangle; one with borders keeps them as they are and stretches what lies between.</summary>
public sealed class Image : Graphic
{
    /// <summary>Null is a plain area.</summary>
    public Sprite? sprite { get; set => Change(ref field, value); }

    /// <summary>The share that is seen, from the left.</summary>
    public float fillAmount { get; set => Change(ref field, Math.Clamp(value, 0, 1).Or(field)); } = 1;

    protected override void Populate(QuadList quads)
    {
        Rect place = rectTransform.rect, uv = new(0, 0, 1, 1);
        bool hasSprite = sprite != null && sprite.texture != null;
        if (hasSprite) uv = sprite!.UV;
        quads.Begin(material != null ? material : DefaultMaterials.UI, hasSprite ? sprite!.texture : Texture2D.white);
        if (hasSprite && sprite!.border != Vector4.zero) AddSliced(quads, place, uv, sprite);
        else quads.Add(place, uv, color);
        // Cuts the finished quads, so borders are laid out for the full width: 0.25 of 200 shows
        // the left 50.
        if (fillAmount < 1) QuadCut.Apply(quads.Writable, new Rect(place.x, place.y, place.width * fillAmount, place.height));
    }

    /// <summary>Nine parts: the corners keep their size.</summary>
    void AddSliced(QuadList quads, Rect place, Rect uv, Sprite sprite)
    {
        Vector4 border = sprite.border;
        // One factor for both axes keeps corners in proportion. Borders of 10 and 10 in a width of
        // 10 give 0.5, so x becomes 0, 5, 5, 10. The inner Max prevents division by zero.
        float squeeze = Math.Min(1, Math.Min(place.width / Math.Max(1, border.x + border.z), place.height / Math.Max(1, border.y + border.w)));
        Span<float> x = [0, border.x * squeeze, place.width - border.z * squeeze, place.width];
        Span<float> y = [0, border.y * squeeze, place.height - border.w * squeeze, place.height];
        // Uses the unsqueezed border, so a shrunken corner still shows its whole piece of the
        // sprite.
        Span<float> u = [0, border.x / sprite.rect.width, 1 - border.z / sprite.rect.width, 1];
        Span<float> v = [0, border.y / sprite.rect.height, 1 - border.w / sprite.rect.height, 1];
        for (int part = 0; part < 9; part++)
        {
            int i = part % 3, j = part / 3;
            // Drops parts without area, such as a middle squeezed to nothing or a side whose
            // border is 0.
            if (x[i + 1] <= x[i] || y[j + 1] <= y[j]) continue;
            quads.Add(
                new Rect(place.x + x[i], place.y + y[j], x[i + 1] - x[i], y[j + 1] - y[j]),
                new Rect(uv.x + uv.width * u[i], uv.y + uv.height * v[j], uv.width * (u[i + 1] - u[i]), uv.height * (v[j + 1] - v[j])), color);
        }
    }
}
