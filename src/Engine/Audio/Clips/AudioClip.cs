using System;
using System.Threading.Tasks;

namespace Engine;

/// <summary>A sound that sources play. Its samples are unpacked on a worker, at once or when first needed.</summary>
public sealed class AudioClip : EngineObject
{
    readonly byte[]? _file;
    volatile AudioSamples? _samples;
    /// <summary>The samples after their memory was given up: sources that play hold them a while longer.</summary>
    WeakReference<AudioSamples>? _freed;
    volatile AudioLoadState _state;

    internal AudioClip(AudioFormat format, byte[] file)
    {
        (Format, _file) = (format, file);
        if (format.Preload) LoadData();
    }

    AudioClip(string name, AudioSamples samples)
    {
        this.name = name;
        Format = new AudioFormat(samples.Rate, samples.Channels, (float)samples.Length / samples.Rate, Preload: true);
        (_samples, _state) = (samples, AudioLoadState.Loaded);
    }

    /// <summary>In seconds.</summary>
    public float length => Format.Length;
    public int channels => Format.Channels;
    public int frequency => Format.Rate;
    public bool preload => Format.Preload;
    public AudioLoadState loadState => _state;

    internal AudioFormat Format { get; }

    /// <summary>Null until it is loaded.</summary>
    internal AudioSamples? Samples => _samples ?? (_freed != null && _freed.TryGetTarget(out AudioSamples? samples) ? samples : null);

    /// <summary>A sound made by the program; samples of the channels follow each other.</summary>
    public static AudioClip Create(string name, ReadOnlySpan<float> samples, int channels, int frequency)
    {
        if (channels is not (1 or 2)) throw new ArgumentOutOfRangeException(nameof(channels), channels, $"The sound '{name}' needs one or two channels");
        ArgumentOutOfRangeException.ThrowIfLessThan(frequency, 1);
        var converted = new short[samples.Length];
        AudioSamples.Convert(samples, converted);
        return new AudioClip(name, new AudioSamples(converted, channels, frequency));
    }

    /// <summary>Begins to unpack the sound; false when that is not possible. Does nothing for a sound that is loaded or on its way.</summary>
    public bool LoadData()
    {
        if (_file == null || _state is AudioLoadState.Loading or AudioLoadState.Loaded) return _state != AudioLoadState.Failed;
        if (IsDestroyed) return false;
        _state = AudioLoadState.Loading;
        Task.Run(Decode);
        return true;
    }

    /// <summary>What plays goes on; the next to play the sound unpacks it anew.</summary>
    internal override void FreeMemory()
    {
        // The worker sets the state last: it would say that the samples are there.
        if (_state != AudioLoadState.Loaded || _samples is not { } samples) return;
        _freed = new WeakReference<AudioSamples>(samples);
        (_samples, _state) = (null, AudioLoadState.Unloaded);
    }

    internal override void FreeResources() => (_samples, _freed, _state) = (null, null, AudioLoadState.Unloaded);

    void Decode()
    {
        try
        {
            _samples = AudioDecoder.Decode(_file!);
            _state = AudioLoadState.Loaded;
        }
        catch (Exception failure)
        {
            _state = AudioLoadState.Failed;
            Debug.LogError($"The sound '{name}' cannot be played: {failure.Message}");
        }
    }
}

public enum AudioLoadState { Unloaded = 0, Loading = 1, Loaded = 2, Failed = 3 }
