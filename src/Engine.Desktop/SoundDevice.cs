using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Engine.Desktop;

/// <summary>The computer's default sound output: stereo floats at 48 kHz.</summary>
sealed unsafe class SoundDevice : IAudioOutput
{
    const double FadingSeconds = 0.1;

    readonly float[] _samples = new float[4096];
    AudioMixCallback? _mix;
    SDL_AudioStream* _stream;
    GCHandle _self;
    /// <summary>When the stream stops, or has stopped; not a number while it runs.</summary>
    double _restsFrom = double.NaN;
    bool _isResting;

    public int SampleRate => 48000;

    /// <summary>Null when the computer has no sound output; the engine then keeps the time of its sounds itself.</summary>
    internal static SoundDevice? Open()
    {
        if (!SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO)) return Refuse();
        var device = new SoundDevice();
        device._self = GCHandle.Alloc(device);
        var format = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = device.SampleRate };
        device._stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &format, &Fill, GCHandle.ToIntPtr(device._self));
        if (device._stream != null) return device;
        device.Dispose();
        return Refuse();
    }

    static SoundDevice? Refuse()
    {
        Debug.LogWarning($"There is no sound output, the game stays silent: {SDL_GetError()}");
        return null;
    }

    public void Start(AudioMixCallback mix)
    {
        _mix = mix;
        SDL_ResumeAudioStreamDevice(_stream);
    }

    /// <summary>To be called again and again: the sounds fade out before the stream stops.</summary>
    internal void SetResting(bool rests, double now)
    {
        if (!rests) _restsFrom = double.NaN;
        else if (double.IsNaN(_restsFrom)) _restsFrom = now + FadingSeconds;
        bool wanted = now >= _restsFrom;
        if (wanted == _isResting || _mix == null) return;
        _isResting = wanted;
        if (wanted) SDL_PauseAudioStreamDevice(_stream);
        else SDL_ResumeAudioStreamDevice(_stream);
    }

    /// <summary>No callback runs after the stream is gone.</summary>
    public void Dispose()
    {
        if (_stream != null) SDL_DestroyAudioStream(_stream);
        _stream = null;
        if (_self.IsAllocated) _self.Free();
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Fill(nint self, SDL_AudioStream* stream, int wanted, int total)
    {
        var device = (SoundDevice)GCHandle.FromIntPtr(self).Target!;
        for (int left = wanted / sizeof(float); left > 0;)
        {
            var samples = device._samples.AsSpan(0, Math.Min(left, device._samples.Length));
            device.Mix(samples);
            fixed (float* first = samples) SDL_PutAudioStreamData(stream, (nint)first, samples.Length * sizeof(float));
            left -= samples.Length;
        }
    }

    /// <summary>An exception must not reach the sound system's thread.</summary>
    void Mix(Span<float> samples)
    {
        try
        {
            _mix!(samples);
        }
        catch (Exception failure)
        {
            samples.Clear();
            Debug.LogException(failure);
        }
    }
}
