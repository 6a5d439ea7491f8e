using System;
using Engine;

namespace Scenery;

/// <summary>Textures and materials that are painted when the scene opens.</summary>
static class Paint
{
    internal static Material Model(Color color, float shine = 0.3f, Texture2D? texture = null)
    {
        var material = new Material(Shader.Find("Fernhollow/Plume/Standard"));
        material.SetColor("_Color", color);
        material.SetFloat("_Smoothness", shine);
        if (texture != null) material.mainTexture = texture;
        return material;
    }

    internal static Material Unlit(string shader, Texture2D texture) => new(Shader.Find(shader)) { mainTexture = texture };

    /// <summary>Soft in the middle, gone at the edge.</summary>
    internal static Texture2D Glow(float sharpness = 2) => Draw(64, (x, y) => new Color(1, 1, 1, MathF.Pow(Math.Max(0, 1 - MathF.Sqrt(x * x + y * y)), sharpness)));

    /// <summary>Dark in the middle, to be multiplied with the ground.</summary>
    internal static Texture2D Shadow() => Draw(64, (x, y) =>
    {
        float edge = Math.Clamp(MathF.Sqrt(x * x + y * y) * 1.1f - 0.1f, 0, 1), light = 0.42f + 0.58f * edge * edge * (3 - 2 * edge);
        return new Color(light, light, light, 1);
    });

    /// <summary>Meadow: patches of green in several sizes.</summary>
    internal static Texture2D Meadow() => Draw(256, (x, y) =>
    {
        float patch = Noise.Gradient(x * 2 + 7, y * 2 + 3) * 0.55f + Noise.Gradient(x * 9 + 1, y * 9) * 0.3f + Noise.Gradient(x * 40, y * 40 + 5) * 0.15f;
        return Color.Lerp(new Color(0.33f, 0.46f, 0.2f, 1), new Color(0.66f, 0.7f, 0.36f, 1), patch);
    });

    /// <summary>Clouds of several sizes, thicker the lighter they are.</summary>
    internal static Texture2D Clouds()
    {
        Texture2D texture = Draw(128, (x, y) =>
        {
            float thickness = Noise.Gradient(x * 2 + 5, y * 3 + 8) * 0.6f + Noise.Gradient(x * 6, y * 8 + 2) * 0.27f + Noise.Gradient(x * 15 + 3, y * 18) * 0.13f;
            return new Color(thickness, thickness, thickness, 1);
        });
        texture.wrapMode = TextureWrapMode.Mirror;
        return texture;
    }

    /// <summary>A four-pointed star.</summary>
    internal static Texture2D Star() => Draw(128, (x, y) =>
    {
        float reach = MathF.Sqrt(MathF.Abs(x)) + MathF.Sqrt(MathF.Abs(y));
        return new Color(1, 0.93f, 0.6f, Math.Clamp((1 - reach) * 12, 0, 1));
    });

    /// <summary>A panel with round corners, 16 pixels wide at each side.</summary>
    internal static Sprite Panel()
    {
        Texture2D texture = Draw(64, (x, y) =>
        {
            float dx = Math.Max(0, MathF.Abs(x) - 0.55f), dy = Math.Max(0, MathF.Abs(y) - 0.55f);
            return new Color(1, 1, 1, Math.Clamp((0.42f - MathF.Sqrt(dx * dx + dy * dy)) * 32, 0, 1));
        });
        return Sprite.Create(texture, new Rect(0, 0, 64, 64), new Vector2(0.5f, 0.5f), 100, new Vector4(16, 16, 16, 16));
    }

    /// <summary>The painter gets places from -1 to 1 on both axes.</summary>
    static Texture2D Draw(int size, Func<float, float, Color> painter)
    {
        var pixels = new Color32[size * size];
        for (int i = 0; i < pixels.Length; i++) pixels[i] = painter((i % size + 0.5f) / size * 2 - 1, (i / size + 0.5f) / size * 2 - 1);
        var texture = new Texture2D(size, size) { wrapMode = TextureWrapMode.Clamp };
        texture.SetPixels32(pixels);
        texture.Apply();
        return texture;
    }
}
