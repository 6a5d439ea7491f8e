using System;

namespace Engine;

/// <summary>Fills interleaved stereo floats at the output's rate; runs on the output's own thread.</summary>
public delegate void AudioMixCallback(Span<float> samples);

public interface IAudioOutput : IDisposable
{
    int SampleRate { get; }

    void Start(AudioMixCallback mix);
}
