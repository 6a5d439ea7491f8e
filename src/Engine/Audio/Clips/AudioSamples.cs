using System;

namespace Engine;

/// <summary>An unpacked sound: 16 bits per sample, one or two channels.</summary>
sealed class AudioSamples(short[] data, int channels, int rate)
{
    internal readonly short[] Data = data;
    internal readonly int Channels = channels, Rate = rate;
    /// <summary>In frames: one sample of every channel.</summary>
    internal readonly int Length = data.Length / channels;

    internal AudioSamples Cut(int start, int end) =>
        start == 0 && end == Length ? this : new AudioSamples(Data[(start * Channels)..(end * Channels)], Channels, Rate);

    internal static void Convert(ReadOnlySpan<float> source, Span<short> target)
    {
        for (int i = 0; i < source.Length; i++) target[i] = (short)Math.Clamp(source[i] * 32767f, short.MinValue, short.MaxValue);
    }
}
