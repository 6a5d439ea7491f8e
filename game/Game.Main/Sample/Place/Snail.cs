/*
 * Moves a snail model round a circle about the pond's middle. Begin sets it on that circle, and
 * Update steers, creeps and stretches it each frame; World.End gives the model back.
 */
using System;
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Creeps around the pond, on its bank, and leans with it.</summary>
sealed class Snail : Behaviour
{
    const string Template = "Models/Snail/Snail";
    const float Away = 7.6f, Size = 1.25f, Speed = 0.16f, DegreesPerSecond = 25, StretchesPerSecond = 0.5f, Stretch = 0.07f;

    Vector3 _middle;

    /// <summary>Null for a place without a pond.</summary>
    internal static Snail? Begin(Transform place)
    {
        // Water is looked for first, so no model is taken where there is no pond.
        if (place.Find("Water") is not { } water || Models.Take(Template) is not { } model) return null;
        Snail snail = EngineUtils.RequireComponent<Snail>(model)!;
        snail._middle = water.position with { y = 0 };
        Vector3 start = Ground.Put(snail._middle + new Vector3(-Away * 0.94f, 0, -Away * 0.34f));
        model.transform.SetPositionAndRotation(start, Quaternion.LookRotation(new Vector3(0.3f, 0, -1), Vector3.up));
        return snail;
    }

    void Update()
    {
        Vector3 outward = transform.position with { y = 0 } - _middle;
        // Along the bank, and back to it from both sides.
        Vector3 way = new Vector3(-outward.z, 0, outward.x).normalized + outward.normalized * (Away - outward.magnitude);
        // Turns by a limited angle, so a change of course is gradual: at most 0.5 degrees in a
        // frame of 0.02 seconds.
        float turn = Vector3.SignedAngle(transform.forward, way, transform.up), most = DegreesPerSecond * Time.deltaTime;
        transform.rotation = Quaternion.AngleAxis(Math.Clamp(turn, -most, most), transform.up) * transform.rotation;
        // One wave lasts two seconds and drives both pace and shape: speed swings between 0 and
        // 0.32, never backwards, and the body is longest and flattest when fastest.
        float wave = MathF.Sin(Time.time * StretchesPerSecond * MathF.Tau);
        transform.position += transform.forward * (Speed * (1 + wave) * Time.deltaTime);
        transform.localScale = new Vector3(1, 1 - wave * Stretch * 0.5f, 1 + wave * Stretch) * Size;
    }
}
