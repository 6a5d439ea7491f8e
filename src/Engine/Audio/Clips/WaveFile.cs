/*
 * Turns a WAV file held in memory into interleaved 16-bit samples. Decode looks up the format and
 * data chunks through FindChunk, checks the format, then has Sample bring each stored number to 16
 * bits. IsWave belongs before Decode, because FindChunk skips the 12 bytes of the file's head
 * without checking that they are there. What can't be played ends in an InvalidDataException.
 */
using System;
using System.Buffers.Binary;
using System.IO;

namespace Engine;

/// <summary>Uncompressed sound files: whole numbers of 8 to 32 bits, or floats.</summary>
static class WaveFile
{
    const int Integers = 1, Floats = 3, Extended = 0xFFFE, MostChannels = 2;

    internal static bool IsWave(ReadOnlySpan<byte> file) => file.Length > 12 && file.StartsWith("RIFF"u8) && file[8..].StartsWith("WAVE"u8);

    internal static AudioSamples Decode(ReadOnlySpan<byte> file)
    {
        var format = FindChunk(file, "fmt "u8);
        var data = FindChunk(file, "data"u8);
        if (format.Length < 16) throw new InvalidDataException("the WAV file states no format");
        int kind = BinaryPrimitives.ReadUInt16LittleEndian(format), channels = BinaryPrimitives.ReadUInt16LittleEndian(format[2..]);
        int rate = BinaryPrimitives.ReadInt32LittleEndian(format[4..]), bits = BinaryPrimitives.ReadUInt16LittleEndian(format[14..]);
        // The extended kind keeps the real one in the first two bytes of its sub-format, at offset
        // 24.
        if (kind == Extended && format.Length >= 26) kind = BinaryPrimitives.ReadUInt16LittleEndian(format[24..]);
        if (kind is not (Integers or Floats) || bits is not (8 or 16 or 24 or 32) || (kind == Floats && bits != 32) || channels < 1 || rate < 1)
        {
            throw new InvalidDataException($"WAV files of kind {kind} with {bits} bits, {channels} channels and {rate} Hz are not supported");
        }
        if (channels > MostChannels) throw new InvalidDataException($"the WAV file has {channels} channels; save it with one or two");

        // Some recorders keep samples of 24 bits in 4 bytes.
        int width = BinaryPrimitives.ReadUInt16LittleEndian(format[12..]) / channels;
        if (width == 0) width = bits / 8;
        if (width != bits / 8 && (width, bits) != (4, 24)) throw new InvalidDataException($"WAV files with {bits} bits in {width} bytes are not supported");
        // Whole frames only: 10 bytes of 16-bit stereo give 10 / 4 * 2 = 4 samples, and the last 2
        // bytes are dropped.
        var samples = new short[data.Length / (width * channels) * channels];
        if (samples.Length == 0) throw new InvalidDataException("the WAV file holds no sound");
        for (int i = 0; i < samples.Length; i++) samples[i] = Sample(data[(i * width)..], width, kind == Floats);
        return new AudioSamples(samples, channels, rate);
    }

    /// <summary>
    /// Single bytes are unsigned with silence at 128, so 0 becomes -32768 and 255 becomes 32512.
    /// Floats beyond full scale are clamped, as the cast alone would not limit them.
    /// </summary>
    static short Sample(ReadOnlySpan<byte> place, int width, bool isFloat) => width switch
    {
        1 => (short)((place[0] - 128) << 8),
        4 when isFloat => (short)Math.Clamp(BinaryPrimitives.ReadSingleLittleEndian(place) * 32767f, short.MinValue, short.MaxValue),
        // The two highest bytes carry what is heard.
        _ => BinaryPrimitives.ReadInt16LittleEndian(place[(width - 2)..]),
    };

    /// <summary>
    /// Gives the content of the first chunk of that name, or nothing, which Decode reports as a
    /// missing format or sound.
    /// </summary>
    static ReadOnlySpan<byte> FindChunk(ReadOnlySpan<byte> file, ReadOnlySpan<byte> name)
    {
        for (var rest = file[12..]; rest.Length >= 8;)
        {
            uint size = BinaryPrimitives.ReadUInt32LittleEndian(rest[4..]);
            var content = rest[8..];
            // Recorders that were cut off leave a size that is too large.
            if (rest.StartsWith(name)) return content[..(int)Math.Min(size, (uint)content.Length)];
            // Chunks start at even places: one of 5 bytes is followed by a filling byte, so the
            // next is 6 further. The sum is a long because a size near the top of uint would
            // overflow.
            long next = size + (size & 1L);
            if (next > content.Length) break;
            rest = content[(int)next..];
        }
        return [];
    }
}
