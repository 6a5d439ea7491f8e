using System;
using System.IO;
using NLayer;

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
            return DecodeMp3(file);
        }
        catch (Exception failure) when (failure is not (InvalidDataException or OutOfMemoryException))
        {
            throw new InvalidDataException($"it is no sound that can be read ({failure.Message})");
        }
    }

    static AudioSamples DecodeMp3(byte[] file)
    {
        Mp3Tag? tag = Mp3Tag.Find(file);
        if (tag != null)
        {
            // The reader would leave out what the tag says, but not its own delay. Without its name the tag is a silent frame.
            file = [.. file];
            file.AsSpan(tag.Value.Place, 4).Clear();
        }
        using MpegFile mp3 = OpenMp3(file);
        AudioSamples all = ReadAll(mp3.ReadSamples, mp3.Channels, mp3.SampleRate);
        if (tag is not { } filling || filling.Start + filling.End >= all.Length) return all;
        return new AudioSamples(all.Data[(filling.Start * all.Channels)..^(filling.End * all.Channels)], all.Channels, all.Rate);
    }

    /// <summary>The last kind that is tried, so what fails here is none of the others either.</summary>
    static MpegFile OpenMp3(byte[] file)
    {
        try
        {
            return new MpegFile(new MemoryStream(file));
        }
        catch (InvalidDataException)
        {
            throw new InvalidDataException("it is no WAV, MP3 or OGG file, or damaged at its beginning");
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
