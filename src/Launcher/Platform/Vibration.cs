/*
 * Turns durations and patterns into VibrationEffect objects and hands them to the phone's
 * vibrator. ExportAPIs puts the methods into the API slots. The public overloads check the device
 * and normalise their arguments, then single pulses use s_oneShots, while patterns go through Play
 * and one of two caches. The system level and the amplitude support are found once and kept in
 * static fields.
 */
using System;
using Engine;
using Morvek.Base;
using Plugins.AOT;

/// <summary>Drives the phone's vibrator. Effects are made once for each pattern; other devices do nothing.</summary>
public sealed class Vibration : VibrationAPI
{
    const int MaxCacheSize = 512, DefaultAmplitude = -1, FirstLevelWithEffects = 26;

    /// <summary>
    /// Pause and pulse alternate, pause first: start at once, buzz 50 ms, rest 50, buzz 50.
    /// </summary>
    static readonly long[] s_nope = [0, 50, 50, 50];

    static readonly DataCache<int, VibrationEffect> s_oneShots = new();
    /// <summary>
    /// Two caches, so that one key used with and without amplitudes does not fetch the wrong kind
    /// of effect.
    /// </summary>
    static readonly DataCache<object, VibrationEffect> s_waveforms = new(), s_complexWaveforms = new();
    /// <summary>
    /// -1 means not read yet; 0 means read, but no level was found.
    /// </summary>
    static int s_level = -1;
    static bool? s_hasAmplitudeControl;

    public static new void ExportAPIs()
    {
        (API_VibratePop, API_VibratePeek, API_VibrateNope) = (VibratePop, VibratePeek, VibrateNope);
        (API_Vibrate_LI, API_Vibrate_LnIO, API_Vibrate_LnInIO) = (Vibrate, Vibrate, Vibrate);
        (API_Cancel, API_HasVibrator, API_HasAmplitudeControl, API_Vibrate) = (Cancel, HasVibrator, HasAmplitudeControl, Vibrate);
    }

    public static new void VibratePop() => Vibrate(50, DefaultAmplitude);
    public static new void VibratePeek() => Vibrate(100, DefaultAmplitude);
    public static new void VibrateNope() => Vibrate(s_nope, -1, null);
    public static new void Vibrate() { }

    public static new void Vibrate(long milliseconds, int amplitude)
    {
        if (!HasVibrator()) return;
        // Must come before the key is built, so that all requests that end up at default strength
        // share one entry per duration.
        if (amplitude is < 1 or > 255 || !HasAmplitudeControl()) amplitude = DefaultAmplitude;
        // The low 24 bits hold the duration and the high 8 the amplitude: 50 ms at amplitude 2
        // gives 33554432 + 50 = 33554482, and at default strength just 50. Durations stay distinct
        // from 0 to 16777215 ms.
        int key = (int)(milliseconds & 0xFFFFFF) | (amplitude > 0 ? amplitude << 24 : 0);
        if (Find(s_oneShots, key) is not { } effect)
            s_oneShots.Add(key, effect = new VibrationEffect([0, milliseconds], amplitude > 0 ? [0, amplitude] : null));
        Vibrator.Vibrate(effect);
    }

    public static new void Vibrate(long[]? timings, int repeatIndex, object? cacheKey)
    {
        // Without a key the array itself serves as one, which is how VibrateNope finds its effect
        // again. A key must stand for one pattern, since timings are not compared.
        if (HasVibrator() && timings is { Length: >= 2 }) Play(s_waveforms, timings, null, repeatIndex, cacheKey ?? timings);
    }

    /// <summary>Devices that know one strength only play the times.</summary>
    public static new void Vibrate(long[]? timings, int[]? amplitudes, int repeatIndex, object? cacheKey)
    {
        if (!HasVibrator() || timings is not { Length: >= 2 }) return;
        // Unlike the timings-only overload, a null key here is passed on as null, so the effect is
        // not cached.
        if (amplitudes is not { Length: > 1 } || !HasAmplitudeControl()) Vibrate(timings, repeatIndex, cacheKey);
        else Play(s_complexWaveforms, timings, amplitudes, repeatIndex, cacheKey);
    }

    public static new void Cancel()
    {
        if (Application.isMobilePlatform) Vibrator.Cancel();
    }

    public static new bool HasVibrator() => Application.isMobilePlatform && Vibrator.HasVibrator;

    public static new bool HasAmplitudeControl()
    {
        if (s_hasAmplitudeControl is { } known) return known;
        // The order matters: the level is parsed only where there is a vibrator, and amplitude
        // control is queried only from level 26 up.
        bool has = HasVibrator() && Level >= FirstLevelWithEffects && Vibrator.HasAmplitudeControl;
        ULogFile.Shared.instance.Log("vibrator.hasAmplitudeControl = {0}", has);
        s_hasAmplitudeControl = has;
        return has;
    }

    /// <summary>The system's interface level, which the phone tells in the system's name: "Android OS 13 / API-33".</summary>
    static int Level
    {
        get
        {
            if (s_level >= 0) return s_level;
            string system = SystemInfo.operatingSystem;
            // Without "API-" IndexOf gives -1, so start is 3 and the test below yields 0. In
            // "Android OS 13 / API-33" the match is at 16, start is 20, and the two characters
            // there give 33.
            int start = system.IndexOf("API-", StringComparison.Ordinal) + 4;
            return s_level = start >= 4 && start + 2 <= system.Length && int.TryParse(system.AsSpan(start, 2), out int level) ? level : 0;
        }
    }

    /// <summary>Plays a pattern, whose effect is kept under the key unless it repeats.</summary>
    static void Play(DataCache<object, VibrationEffect> cache, long[] timings, int[]? amplitudes, int repeatIndex, object? key)
    {
        // The key leaves out the repeat index, so a repeating effect must not be stored: a later
        // one-time call would find it.
        bool isKept = repeatIndex < 0 && key != null;
        VibrationEffect? effect = isKept ? Find(cache, key!) : null;
        if (effect == null)
        {
            effect = new VibrationEffect(timings, amplitudes, repeatIndex);
            if (isKept) cache.Add(key!, effect);
        }
        Vibrator.Vibrate(effect);
    }

    /// <summary>
    /// The limit counts for each cache separately.
    /// </summary>
    static VibrationEffect? Find<TKey>(DataCache<TKey, VibrationEffect> cache, TKey key) where TKey : notnull => cache.Get(key, cache.Count >= MaxCacheSize);
}
