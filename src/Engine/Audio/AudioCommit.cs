using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>Hands the state of all sources to the mixer together, once per frame, and learns how far each has come.</summary>
static class AudioCommit
{
    const int SilentRate = 48000;
    /// <summary>Seconds. Where a game is held for longer, an output would be held with it.</summary>
    const double LongestSilentFrame = 10;

    static readonly List<AudioSource> s_playing = [];
    static VoiceMixer? s_mixer;
    static readonly float[] s_unheard = new float[SilentRate / 10 * 2];
    static double s_owed;
    static AudioListener? s_ears;
    static Vector3 s_earPlace, s_earSpeed;

    internal static void Add(AudioSource source)
    {
        if (s_playing.Contains(source)) return;
        source.ForgetSpeed();
        s_playing.Add(source);
    }

    internal static void Run()
    {
        MeasureSpeeds();
        HandOver();
        if (EngineHost.Current!.AudioOutput == null) MixUnheard(Time.unscaledDeltaTime);
        for (int i = s_playing.Count - 1; i >= 0; i--)
        {
            if (!s_playing[i].Follow()) Drop(i);
        }
    }

    internal static void HandOver()
    {
        if (s_playing.Count == 0) return;
        VoiceMixer mixer = s_mixer ??= StartMixer();
        Transform? ears = AudioListener.Current is { } listener ? listener.transform : null;
        lock (mixer.Orders)
        {
            foreach (AudioSource source in s_playing)
            {
                AudioOrder order = OrderFor(source, ears);
                source.Voice.Order(order);
                if (order.Samples != null) mixer.Join(source.Voice);
            }
        }
    }

    static AudioOrder OrderFor(AudioSource source, Transform? ears)
    {
        // A loop that is held stays one: it must not end while it fades out.
        if (!source.isPlaying || AudioSettings.paused || source.clip == null || source.clip.Samples is not { } samples)
            return new AudioOrder { Loop = source.loop };
        var sound = new SpatialSound(source, ears, s_earSpeed);
        return new AudioOrder(samples, source.time, sound.Pitch, source.loop, sound.Left, sound.Right);
    }

    /// <summary>Without an output nobody asks for samples: the sounds run on the engine's clock.</summary>
    static void MixUnheard(double seconds)
    {
        if (s_mixer == null) return;
        s_owed += Math.Min(seconds, LongestSilentFrame) * SilentRate;
        int frames = (int)Math.Round(s_owed);
        s_owed -= frames;
        for (int left = frames * 2; left > 0; left -= s_unheard.Length) s_mixer.Mix(s_unheard.AsSpan(0, Math.Min(left, s_unheard.Length)));
    }

    static VoiceMixer StartMixer()
    {
        IAudioOutput? output = EngineHost.Current!.AudioOutput;
        var mixer = new VoiceMixer(output?.SampleRate ?? SilentRate);
        output?.Start(mixer.Mix);
        return mixer;
    }

    static void Drop(int index)
    {
        // The order to fall silent must reach the mixer before the source is forgotten.
        lock (s_mixer!.Orders) s_playing[index].Voice.Order(default);
        s_playing[index] = s_playing[^1];
        s_playing.RemoveAt(s_playing.Count - 1);
    }

    /// <summary>Once per frame: the state may be handed over several times in it.</summary>
    static void MeasureSpeeds()
    {
        AudioListener? ears = AudioListener.Current;
        Vector3 place = ears is null ? default : ears.transform.position;
        s_earSpeed = ReferenceEquals(ears, s_ears) && Time.deltaTime > 0 ? (place - s_earPlace) / Time.deltaTime : Vector3.zero;
        (s_ears, s_earPlace) = (ears, place);
        foreach (AudioSource source in s_playing)
        {
            if (source.isPlaying) source.MeasureSpeed();
        }
    }
}
