/*
 * Makes a star sprite with a trail from loaded assets and moves it around a fixed point. Add
 * builds the objects and attaches this component, whose Update then sets the place from the time
 * alone, so nothing is carried over between frames.
 */
using System;
using Engine;
using Morvek.Core;

namespace Player;

/// <summary>A star that draws its way around the stone table.</summary>
sealed class Star : Behaviour
{
    /// <summary>
    /// Speed is in radians per second, the others in units of the world.
    /// </summary>
    const float Speed = 1.4f, Away = 1.9f, Height = 1.75f;

    static readonly Vector3 s_table = new(-1.2f, 0, 1);

    internal static void Add(Transform parent)
    {
        var star = new GameObject("Star").AddComponent<SpriteRenderer>();
        star.transform.SetParent(parent);
        // Without the picture the sprite stays unset, but the star still circles and draws its
        // trail.
        if (AssetLoader.Load<Texture2D>("VFX/Star.png") is { } picture)
            star.sprite = Sprite.Create(picture, new Rect(0, 0, picture.width, picture.height), new Vector2(0.5f, 0.5f), 90);
        star.color = new Color(1, 0.93f, 0.6f, 1);
        star.gameObject.AddComponent<Star>();
        var trail = new GameObject("Trail").AddComponent<TrailRenderer>();
        trail.transform.SetParent(star.transform, false);
        (trail.sharedMaterial, trail.time, trail.startWidth, trail.endWidth) = (AssetLoader.Load<Material>("VFX/Glow.mat"), 1.1f, 0.22f, 0);
        (trail.color, trail.endColor) = (new Color(1, 0.9f, 0.55f, 1), new Color(1, 0.4f, 0.2f, 0));
    }

    /// <summary>It faces the camera.</summary>
    void Update()
    {
        float angle = Time.time * Speed;
        transform.position = s_table + new Vector3(MathF.Cos(angle) * Away, Height + MathF.Sin(angle * 2) * 0.25f, MathF.Sin(angle) * Away);
        // A sprite is flat: turned like the camera, it is never seen from its edge. Without a main
        // camera it keeps its last rotation.
        if (Camera.main is { } camera) transform.rotation = camera.transform.rotation;
    }
}
