using System;
using System.Buffers.Binary;

namespace Engine;

/// <summary>
/// What the encoder says in the first frame of an MP3 file: how many samples it put before and behind the sound, to fill its frames. Decoders have
/// to leave them out, or a loop clicks.
/// </summary>
readonly record struct Mp3Tag(int Place, int FrameLength, int Before, int Behind)
{
    /// <summary>Decoders themselves are late by so many samples.</summary>
    const int DecoderDelay = 529;
    const int EncoderNameLength = 9, FillingOffset = 21;

    /// <summary>Samples to leave out of a sound whose first frame, which is silent, is decoded like the others.</summary>
    internal int Start => FrameLength + Before + DecoderDelay;
    internal int End => Math.Max(0, Behind - DecoderDelay);

    /// <summary>Null for a file without one.</summary>
    internal static Mp3Tag? Find(ReadOnlySpan<byte> file)
    {
        int frame = file.Length > 10 && file.StartsWith("ID3"u8) ? 10 + (file[6] << 21 | file[7] << 14 | file[8] << 7 | file[9]) : 0;
        if (frame < 0 || frame + 4 > file.Length || file[frame] != 0xFF || (file[frame + 1] & 0xE0) != 0xE0) return null;
        bool isFirstVersion = (file[frame + 1] & 0x18) == 0x18, isMono = file[frame + 3] >> 6 == 3, hasCheckSum = (file[frame + 1] & 1) == 0;
        int place = frame + 4 + (hasCheckSum ? 2 : 0) + (isFirstVersion ? isMono ? 17 : 32 : isMono ? 9 : 17);
        if (place + 8 > file.Length || !(file[place..].StartsWith("Info"u8) || file[place..].StartsWith("Xing"u8))) return null;

        // The fields before the encoder's own are there when their bits are: frames, bytes, places to seek to, quality.
        uint fields = BinaryPrimitives.ReadUInt32BigEndian(file[(place + 4)..]);
        int encoder = place + 8 + ((fields & 1) != 0 ? 4 : 0) + ((fields & 2) != 0 ? 4 : 0) + ((fields & 4) != 0 ? 100 : 0) + ((fields & 8) != 0 ? 4 : 0);
        if (encoder + FillingOffset + 3 > file.Length || file.Slice(encoder, EncoderNameLength).IndexOfAnyExcept((byte)0) < 0) return null;
        ReadOnlySpan<byte> filling = file[(encoder + FillingOffset)..];
        return new Mp3Tag(place, isFirstVersion ? 1152 : 576, filling[0] << 4 | filling[1] >> 4, (filling[1] & 15) << 8 | filling[2]);
    }
}
