using System;

namespace Engine;

/// <summary>
/// Takes two channels apart that were stored together: as their sum and difference, or, for high notes, as one, with a place between the two for each band.
/// </summary>
static class Mp3Stereo
{
    static readonly float s_half = MathF.Sqrt(0.5f);

    internal static void Separate(Mp3Part left, Mp3Part right, bool isFirstVersion, bool hasPlaces, bool isDifference)
    {
        Span<int> last = [-1, -1, -1];
        if (hasPlaces) FindLast(right, last, isFirstVersion ? 3 : 0);
        for (int band = 0, at = 0; band < right.Bands; at += right.Widths[band++])
        {
            Span<float> a = left.Values.AsSpan(at, right.Widths[band]), b = right.Values.AsSpan(at, right.Widths[band]);
            if (hasPlaces && band > last[band % 3] && right.Places[band] >= 0) Place(a, b, right.Places[band], isFirstVersion, right.HasLargeSteps);
            else if (isDifference)
            {
                for (int i = 0; i < a.Length; i++) (a[i], b[i]) = ((a[i] + b[i]) * s_half, (a[i] - b[i]) * s_half);
            }
        }
    }

    /// <summary>Places count above the last band in which the second channel has something of its own, for each third.</summary>
    static void FindLast(Mp3Part right, Span<int> last, int middle)
    {
        for (int band = 0, at = 0; band < right.Bands; at += right.Widths[band++])
        {
            if (right.Values.AsSpan(at, right.Widths[band]).ContainsAnyExcept(0f)) last[band % 3] = band;
        }
        if (right.LongBands > 0) last.Fill(Math.Max(last[0], Math.Max(last[1], last[2])));
        // The highest band has no place of its own.
        int thirds = right.LongBands == right.Bands ? 1 : 3;
        for (int i = right.Bands - thirds; i < right.Bands; i++) right.Places[i] = last[i % 3] >= i - thirds ? middle : right.Places[i - thirds];
    }

    static void Place(Span<float> left, Span<float> right, int place, bool isFirstVersion, bool hasLargeSteps)
    {
        (float a, float b) = (1, 1);
        if (isFirstVersion)
        {
            (float sin, float cos) = MathF.SinCos(place * MathF.PI / 12);
            (a, b) = (sin / (sin + cos), cos / (sin + cos));
        }
        else
        {
            float less = MathF.Pow(2, (place + 1) / 2 * (hasLargeSteps ? -0.5f : -0.25f));
            (a, b) = (place & 1) != 0 ? (less, 1f) : (1f, less);
        }
        for (int i = 0; i < left.Length; i++) (left[i], right[i]) = (left[i] * a, left[i] * b);
    }
}
