using System;
using System.Buffers.Binary;
using NLayer;

namespace Engine;

/// <summary>
/// What the encoder says in the first frame of an MP3 file, which holds no sound: how many samples it put before and behind the sound, to fill its
/// frames. Decoders have to leave them out, or a loop clicks.
/// </summary>
readonly record struct Mp3Tag(int Start, int End)
{
    /// <summary>Decoders themselves are late by so many samples.</summary>
    const int DecoderDelay = 529;
    const int HeadLength = 4, CheckSumLength = 2, EncoderNameLength = 9, FillingOffset = 21;

    /// <summary>Null for a frame of sound.</summary>
    internal static Mp3Tag? Find(Mp3Frame frame)
    {
        int place = HeadLength + (frame.Version == MpegVersion.Version1 ? frame.Channels == 1 ? 17 : 32 : frame.Channels == 1 ? 9 : 17);
        // Some encoders leave room for the check sum of the frame, others write over it.
        for (int room = 0; room <= (frame.HasCrc ? CheckSumLength : 0); room += CheckSumLength)
        {
            ReadOnlySpan<byte> tag = frame.Data[Math.Min(place + room, frame.FrameLength)..];
            if (tag.StartsWith("Info"u8) || tag.StartsWith("Xing"u8)) return Read(tag);
        }
        return null;
    }

    static Mp3Tag Read(ReadOnlySpan<byte> tag)
    {
        // The fields before the encoder's own are there when their bits are: frames, bytes, places to seek to, quality.
        uint fields = tag.Length < 8 ? 0 : BinaryPrimitives.ReadUInt32BigEndian(tag[4..]);
        int encoder = 8 + ((fields & 1) != 0 ? 4 : 0) + ((fields & 2) != 0 ? 4 : 0) + ((fields & 4) != 0 ? 100 : 0) + ((fields & 8) != 0 ? 4 : 0);
        if (encoder + FillingOffset + 3 > tag.Length || tag.Slice(encoder, EncoderNameLength).IndexOfAnyExcept((byte)0) < 0) return default;
        ReadOnlySpan<byte> filling = tag[(encoder + FillingOffset)..];
        return new Mp3Tag((filling[0] << 4 | filling[1] >> 4) + DecoderDelay, Math.Max(0, ((filling[1] & 15) << 8 | filling[2]) - DecoderDelay));
    }
}
