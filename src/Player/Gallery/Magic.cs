/*
 * Sets up the moving lights of a scene: a fire with its own point light, a swarm of fireflies and
 * a circling star with a trail. Build paints one glow texture and makes one material of it, which
 * both particle systems and the trail share, so a change to that material shows in all three. The
 * particle systems run by their settings alone; the star needs Circling to move it in each frame.
 */
using System;
using Engine;
using Scenery;

namespace Player;

/// <summary>A fire on the table, fireflies, and a star that draws its way around it.</summary>
static class Magic
{
    internal static void Build(Transform parent)
    {
        Texture2D glow = Paint.Glow();
        Material shine = Paint.Unlit("Fernhollow/Particles/Additive", glow);
        AddFire(parent, shine);
        AddFireflies(parent, shine);
        AddStar(parent, shine);
    }

    static ParticleSystem Add(Transform parent, string name, Vector3 place, Material material)
    {
        var system = new GameObject(name).AddComponent<ParticleSystem>();
        system.transform.SetParent(parent);
        // Set after the parent, as a position in the world: the places that callers pass do not
        // shift with the parent.
        system.transform.position = place;
        system.GetComponent<ParticleSystemRenderer>()!.sharedMaterial = material;
        return system;
    }

    static void AddFire(Transform parent, Material material)
    {
        ParticleSystem fire = Add(parent, "Fire", new Vector3(0, 0.95f, 0), material);
        // Turns the forward axis upwards, so that the flames rise instead of shooting out
        // sideways.
        fire.transform.eulerAngles = new Vector3(-90, 0, 0);
        fire.main.startLifetime = new ParticleCurve(0.6f, 1.3f);
        fire.main.startSpeed = new ParticleCurve(0.7f, 1.5f);
        fire.main.startSize = new ParticleCurve(0.35f, 0.8f);
        // With lives of 0.6 to 1.3 seconds, some 42 to 91 flames are alive at a time. A longer
        // life or a higher rate multiplies what has to be drawn.
        fire.emission.rateOverTime = 70;
        (fire.shape.radius, fire.shape.angle) = (0.22f, 9);
        fire.colorOverLifetime.enabled = true;
        // Alpha is 0 at both ends of a life, so flames fade in and out and do not pop, while the
        // colour cools from yellow to dark red.
        fire.colorOverLifetime.color = new ParticleColor(new ColorGradient
        {
            colorKeys = [new ColorKey(new Color(1, 0.85f, 0.45f, 1), 0), new ColorKey(new Color(1, 0.42f, 0.1f, 1), 0.45f), new ColorKey(new Color(0.5f, 0.1f, 0.08f, 1), 1)],
            alphaKeys = [new AlphaKey(0, 0), new AlphaKey(0.65f, 0.15f), new AlphaKey(0, 1)],
        });
        (fire.sizeOverLifetime.enabled, fire.sizeOverLifetime.size) = (true, new ParticleCurve(1, AnimationCurve.Linear(0, 1, 1, 0.25f)));

        // A light of its own, since glowing particles do not brighten what stands around them.
        var light = new GameObject("Firelight").AddComponent<Light>();
        light.transform.SetParent(parent);
        light.transform.position = new Vector3(0, 1.9f, -0.4f);
        (light.type, light.color, light.range, light.intensity) = (LightType.Point, new Color(1, 0.42f, 0.16f, 1), 6, 1.1f);
    }

    static void AddFireflies(Transform parent, Material material)
    {
        ParticleSystem flies = Add(parent, "Fireflies", new Vector3(0, 1.6f, 0), material);
        // Starts with the air already full. Otherwise it would begin empty and take a whole life
        // of 5 seconds to reach its 5 * 14 = 70 flies.
        flies.main.prewarm = true;
        flies.main.startLifetime = 5;
        // No speed of their own: they drift only by the orbital velocity below, whose range from
        // -0.2 to 0.2 sends them round in both directions.
        flies.main.startSpeed = 0;
        flies.main.startSize = new ParticleCurve(0.06f, 0.16f);
        flies.main.startColor = new ParticleColor(new Color(1, 0.95f, 0.5f, 1), new Color(0.6f, 1, 0.6f, 1));
        flies.emission.rateOverTime = 14;
        (flies.shape.shapeType, flies.shape.scale) = (ParticleShapeType.Box, new Vector3(10, 2.6f, 6));
        (flies.velocityOverLifetime.enabled, flies.velocityOverLifetime.orbitalY) = (true, new ParticleCurve(-0.2f, 0.2f));
        flies.colorOverLifetime.enabled = true;
        // Times are shares of a life: with 5 seconds, a fly brightens for 1 second, glows until
        // 3.5 and then fades.
        AlphaKey[] glowing = [new AlphaKey(0, 0), new AlphaKey(1, 0.2f), new AlphaKey(1, 0.7f), new AlphaKey(0, 1)];
        flies.colorOverLifetime.color = new ParticleColor(new ColorGradient { alphaKeys = glowing });
    }

    static void AddStar(Transform parent, Material shine)
    {
        Texture2D picture = Paint.Star();
        var star = new GameObject("Star").AddComponent<SpriteRenderer>();
        star.transform.SetParent(parent);
        // The whole picture, held at its centre, with 180 pixels to a unit: a larger last number
        // makes a smaller star.
        star.sprite = Sprite.Create(picture, new Rect(0, 0, picture.width, picture.height), new Vector2(0.5f, 0.5f), 180);
        star.gameObject.AddComponent<Circling>();
        var trail = new GameObject("Trail").AddComponent<TrailRenderer>();
        // A child of the star at its centre, so it is carried along and draws the path. In 1.1
        // seconds the star covers 1.54 radians, so the trail is about a quarter of the circle
        // long.
        trail.transform.SetParent(star.transform, false);
        (trail.sharedMaterial, trail.time, trail.startWidth, trail.endWidth) = (shine, 1.1f, 0.22f, 0);
        (trail.color, trail.endColor) = (new Color(1, 0.9f, 0.55f, 1), new Color(1, 0.4f, 0.2f, 0));
    }

    /// <summary>Goes round the table and faces the camera.</summary>
    sealed class Circling : Behaviour
    {
        void Update()
        {
            float angle = Time.time * 1.4f;
            // One round takes about 4.5 seconds. The doubled angle makes the star rise and sink
            // twice in it, between 1.5 and 2.
            transform.position = new Vector3(MathF.Cos(angle) * 1.9f, 1.75f + MathF.Sin(angle * 2) * 0.25f, MathF.Sin(angle) * 1.9f);
            if (Camera.main is { } camera) transform.rotation = camera.transform.rotation;
        }
    }
}
