using System;
using System.IO;

namespace Engine;

/// <summary>Reads WAV, MP3 and OGG files, told apart by how they begin.</summary>
static class AudioDecoder
{
    /// <summary>Reads some samples into the buffer; 0 at the end.</summary>
    internal delegate int ReadSamples(float[] buffer, int offset, int count);

    /// <exception cref="InvalidDataException">The file is damaged or of another kind.</exception>
    internal static AudioSamples Decode(byte[] file)
    {
        try
        {
            if (WaveFile.IsWave(file)) return WaveFile.Decode(file);
            if (OggFile.IsOgg(file)) return VorbisFile.Decode(file);
            return Mp3File.Decode(file);
        }
        catch (Exception failure) when (failure is not (InvalidDataException or OutOfMemoryException))
        {
            throw new InvalidDataException($"it is no sound that can be read ({failure.Message})");
        }
    }

    internal static AudioSamples ReadAll(ReadSamples read, int channels, int rate)
    {
        var buffer = new float[channels * 4096];
        var samples = new short[buffer.Length];
        int length = 0;
        for (int count; (count = read(buffer, 0, buffer.Length)) > 0; length += count)
        {
            if (length + count > samples.Length) Array.Resize(ref samples, samples.Length * 2);
            AudioSamples.Convert(buffer.AsSpan(0, count), samples.AsSpan(length));
        }
        if (length == 0) throw new InvalidDataException("it holds no sound");
        return new AudioSamples(samples[..length], channels, rate);
    }
}
