using System;
using BenchmarkDotNet.Attributes;
using Engine;

namespace Bench;

/// <summary>One second of sound from 132 voices, each at a speed of its own. A mean of 10 ms is 1 % of real time.</summary>
[HideColumns("Error", "StdDev", "Median", "Job")]
public class ManyVoices
{
    const int Voices = 132, Rate = 48_000, Channels = 2;

    readonly VoiceMixer _mixer = new(Rate);
    readonly float[] _second = new float[Rate * Channels];

    [GlobalSetup]
    public void SetUp()
    {
        short[] tone = new short[Rate];
        for (int i = 0; i < tone.Length; i++) tone[i] = (short)(MathF.Sin(i * 440 * MathF.Tau / Rate) * 300);
        var samples = new AudioSamples(tone, 1, Rate);
        lock (_mixer.Orders)
        {
            for (int i = 0; i < Voices; i++)
            {
                var voice = new AudioVoice();
                voice.Restart();
                voice.Order(new AudioOrder(samples, 0, 0.8f + i * 0.003f, true, 0.5f, 0.5f));
                _mixer.Join(voice);
            }
        }
    }

    [Benchmark(Description = "132 voices, 1 s")]
    public void Mix() => _mixer.Mix(_second);
}
