using System;
using System.Collections.Generic;
using System.IO;
using NLayer;

namespace Engine;

/// <summary>Unpacks MP3 files.</summary>
static class Mp3File
{
    /// <summary>So many frames that follow each other are no accident, also behind something else.</summary>
    const int SureSign = 4;

    /// <exception cref="InvalidDataException">There is no sound of this kind in the file.</exception>
    internal static AudioSamples Decode(byte[] file)
    {
        List<Mp3Frame> frames = FindFrames(file);
        // The last kind that is tried, so what fails here is none of the others either.
        if (frames.Count == 0) throw new InvalidDataException("it is no WAV, MP3 or OGG file, or damaged at its beginning");
        Mp3Tag? tag = Mp3Tag.Find(frames[0]);
        int next = tag == null ? 0 : 1, channels = frames[0].Channels;
        var decoder = new Mp3Decoder();
        // For files of the two older kinds, which some still name .mp3.
        var olderDecoder = new MpegFrameDecoder();
        AudioSamples all = AudioDecoder.ReadAll((buffer, offset, _) =>
        {
            if (next == frames.Count) return 0;
            Mp3Frame frame = frames[next++];
            Span<float> target = buffer.AsSpan(offset, frame.SampleCount * channels);
            if (frame.Layer != MpegLayer.LayerIII) olderDecoder.DecodeFrame(frame, target);
            else if (!decoder.Decode(frame, target)) target.Clear();
            return target.Length;
        }, channels, frames[0].SampleRate);
        return tag is { } filling && filling.Start + filling.End < all.Length ? all.Cut(filling.Start, all.Length - filling.End) : all;
    }

    static List<Mp3Frame> FindFrames(byte[] file)
    {
        var frames = new List<Mp3Frame>();
        int at = 0;
        // Notes before the sound say how long they are: four times 7 bits.
        while (at + 10 < file.Length && file.AsSpan(at).StartsWith("ID3"u8)) at += 10 + (file[at + 6] << 21 | file[at + 7] << 14 | file[at + 8] << 7 | file[at + 9]);
        for (int wanted = 2; at < file.Length;)
        {
            Mp3Frame? frame = Mp3Frame.Find(file, at);
            if (frame != null && frame.End <= file.Length && (frames.Count == 0 || frame.IsLike(frames[0])) && IsFollowed(file, frame, wanted - 1))
            {
                frames.Add(frame);
                (at, wanted) = (frame.End, 1);
            }
            else (at, wanted) = (at + 1, SureSign);
        }
        return frames;
    }

    static bool IsFollowed(byte[] file, Mp3Frame frame, int count)
    {
        for (Mp3Frame? next = frame; count > 0; count--)
        {
            next = Mp3Frame.Find(file, next.End);
            if (next == null || !next.IsLike(frame)) return false;
        }
        return true;
    }
}
