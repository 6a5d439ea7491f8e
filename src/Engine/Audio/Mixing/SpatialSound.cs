/*
 * Works out, once per construction, the gain for each ear and the playing speed. The source's own
 * volume, pan and pitch come first; if it is blended into space and there are ears, RollOff,
 * SidePan and Doppler then change them by the share of the blend.
 */
using System;

namespace Engine;

/// <summary>How loud a source is in each ear, from its own settings and its place.</summary>
readonly struct SpatialSound
{
    const float SpeedOfSound = 343;

    /// <summary>
    /// Pan only takes away from the far ear: 0 leaves both at full gain, 0.5 halves the left and
    /// keeps the right.
    /// </summary>
    internal readonly float Left, Right, Pitch;

    internal SpatialSound(AudioSource source, Transform? ears, Vector3 earSpeed)
    {
        float gain = source.mute ? 0 : source.volume * (source.output == null ? 1 : source.output.Gain);
        (float pan, Pitch) = (source.pan, source.pitch);
        if (source.spatialBlend > 0 && ears is not null)
        {
            Vector3 way = source.transform.position - ears.position;
            float distance = way.magnitude, share = Math.Min(source.spatialBlend, 1);
            // Blends between no roll-off and all of it: a roll-off of 0.25 at a share of 0.5 gives
            // 0.625.
            gain *= 1 + (RollOff(source, distance) - 1) * share;
            // A source right at the ears has no direction; zero keeps it in the middle and its
            // pitch unshifted, instead of dividing by 0.
            Vector3 direction = distance > 0 ? way / distance : Vector3.zero;
            pan += (SidePan(source, ears, direction, distance) - pan) * share;
            // A doppler setting above 1 can push the factor below 0, which would turn the playing
            // direction round; it stops at 0.
            if (source.doppler > 0) Pitch *= Math.Max(0, 1 + (Doppler(direction, earSpeed, source.Speed) - 1) * source.doppler * share);
        }
        (Left, Right) = (gain * Math.Clamp(1 - pan, 0, 1), gain * Math.Clamp(1 + pan, 0, 1));
        // A volume that is no number would spoil the sum of all sounds.
        if (!float.IsFinite(Left + Right)) (Left, Right) = (0, 0);
    }

    static float RollOff(AudioSource source, float distance)
    {
        // A curve replaces both the mode and the near distance.
        if (source.rolloffCurve is { } curve) return curve.Evaluate(distance / source.maxDistance);
        if (distance <= source.minDistance) return 1;
        // Beyond the far distance the gain stays as it is there: 0 when linear, otherwise near /
        // far.
        distance = Math.Min(distance, source.maxDistance);
        return source.rolloff == AudioRolloffMode.Linear
            ? 1 - (distance - source.minDistance) / Math.Max(source.maxDistance - source.minDistance, 1e-6f)
            : source.minDistance / distance;
    }

    /// <summary>
    /// From -1 at the left to 1 at the right; a spread of 1 brings it to the middle.
    /// </summary>
    static float SidePan(AudioSource source, Transform ears, Vector3 direction, float distance)
    {
        float spread = source.spreadCurve is { } curve ? Math.Clamp(curve.Evaluate(distance / source.maxDistance), 0, 1) : 0;
        return Vector3.Dot(ears.right, direction) * (1 - spread);
    }

    /// <summary>Both speeds along the way from the ears to the source, kept below that of sound.</summary>
    static float Doppler(Vector3 direction, Vector3 earSpeed, Vector3 sourceSpeed)
    {
        // Positive is towards the source, which raises the pitch: 34.3 towards one at rest gives
        // 1.1. The limits keep the result between 1/3 and 3.
        float ear = Math.Clamp(Vector3.Dot(direction, earSpeed), -SpeedOfSound / 2, SpeedOfSound / 2);
        float source = Math.Clamp(Vector3.Dot(direction, sourceSpeed), -SpeedOfSound / 2, SpeedOfSound / 2);
        return (SpeedOfSound + ear) / (SpeedOfSound + source);
    }
}
