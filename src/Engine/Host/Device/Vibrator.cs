using System.Collections.Generic;

namespace Engine;

/// <summary>On and off durations in milliseconds, perhaps with a strength (1 to 255) each; repeats from an index, or not at all (-1).</summary>
public sealed record VibrationEffect(long[] Timings, int[]? Amplitudes = null, int RepeatIndex = -1);

/// <summary>The vibrator of a simulated phone: it keeps what it was told.</summary>
public static class Vibrator
{
    const int MostKept = 100;

    static readonly Queue<VibrationEffect> s_played = new();

    public static bool HasVibrator => Application.Profile.Device.HasVibrator;
    public static bool HasAmplitudeControl => HasVibrator;

    /// <summary>The latest ones, oldest first.</summary>
    public static IReadOnlyCollection<VibrationEffect> Played => s_played;
    public static bool IsRepeating { get; private set; }

    public static void Vibrate(VibrationEffect effect)
    {
        if (!HasVibrator) return;
        if (s_played.Count == MostKept) s_played.Dequeue();
        s_played.Enqueue(effect);
        IsRepeating = effect.RepeatIndex >= 0;
    }

    public static void Cancel() => IsRepeating = false;
}
