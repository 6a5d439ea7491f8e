using System;
using System.Collections.Generic;
using System.IO;
using System.Numerics;
using NVorbis;
using NVorbis.Contracts;

namespace Engine;

/// <summary>Unpacks the Vorbis sound of an OGG file.</summary>
static class VorbisFile
{
    const int Headers = 3, ChannelsOffset = 11, SizesOffset = 28, MostChannels = 2;

    internal static AudioSamples Decode(ReadOnlySpan<byte> file)
    {
        List<OggPacket> packets = new OggFile(file).Packets;
        int channels = packets[0].Data[ChannelsOffset];
        // The decoder mixes up what belongs to which channel.
        if (channels > MostChannels) throw new InvalidDataException($"the OGG file has {channels} channels; save it with one or two");
        if (packets.Count <= Headers) throw new InvalidDataException("the OGG file holds no sound");

        using var decoder = new StreamDecoder(new PacketList(packets));
        AudioSamples all = AudioDecoder.ReadAll((buffer, offset, count) => decoder.Read(buffer, offset, count), channels, decoder.SampleRate);
        return Cut(all, packets);
    }

    /// <summary>The packets hold more than what is to be heard: behind the end, and before the start of a piece that was cut out of a longer sound.</summary>
    static AudioSamples Cut(AudioSamples all, List<OggPacket> packets)
    {
        int first = packets.FindIndex(Headers, IsTold), last = packets.FindLastIndex(packets.Count - 2, packets.Count - 1 - Headers, IsTold);
        // What the only page says is where the sound ends.
        if (last < 0) return all.Cut(0, (int)Math.Clamp(packets[^1].GranulePosition ?? all.Length, 0, all.Length));
        bool[] modes = ReadModes(packets[2].Data);
        long start = CountSamples(packets, first, modes) - packets[first].GranulePosition!.Value;
        long end = CountSamples(packets, last, modes) - packets[last].GranulePosition!.Value + packets[^1].GranulePosition!.Value;
        return all.Cut((int)Math.Clamp(start, 0, all.Length), (int)Math.Clamp(end, Math.Max(start, 0), all.Length));
    }

    static bool IsTold(OggPacket packet) => packet.GranulePosition != null;

    /// <summary>Of each channel, up to the end of a packet.</summary>
    static int CountSamples(List<OggPacket> packets, int last, bool[] modes)
    {
        int modeBits = BitOperations.Log2((uint)modes.Length * 2 - 1), sizes = packets[0].Data[SizesOffset], samples = 0;
        for (int i = Headers, before = 0; i <= last; i++)
        {
            bool isLong = modes[ReadBits(packets[i].Data, 1, modeBits)];
            int size = 1 << (isLong ? sizes >> 4 : sizes & 15);
            // Each packet overlaps with the one before.
            if (i > Headers) samples += (before + size) / 4;
            before = size;
        }
        return samples;
    }

    /// <summary>
    /// For each mode, whether its packets are long. They stand at the end of the settings, which say nowhere how long they are themselves: before them is
    /// their number less 1, in 6 bits, and behind them a bit that is set. Each has 41 bits, of which the first tells, and the next 32 are 0.
    /// </summary>
    static bool[] ReadModes(ReadOnlySpan<byte> settings)
    {
        int end = settings.Length * 8 - 1;
        while (ReadBits(settings, end, 1) == 0) end--;
        var modes = new List<bool>();
        bool[] found = [];
        for (int at = end - 41; at >= 6 && ReadBits(settings, at + 1, 16) == 0 && ReadBits(settings, at + 17, 16) == 0; at -= 41)
        {
            modes.Insert(0, ReadBits(settings, at, 1) != 0);
            if (ReadBits(settings, at - 6, 6) == modes.Count - 1) found = [.. modes];
        }
        return found;
    }

    /// <summary>Up to 16 bits; the lowest of a byte is its first.</summary>
    static int ReadBits(ReadOnlySpan<byte> data, int at, int count)
    {
        int bits = 0;
        for (int i = 0; i < count; i++) bits |= (data[(at + i) / 8] >> (at + i) % 8 & 1) << i;
        return bits;
    }

    /// <summary>Gives the decoder one packet after the other. It never goes back.</summary>
    sealed class PacketList(List<OggPacket> packets) : NVorbis.Contracts.IPacketProvider
    {
        int _next;

        public bool CanSeek => false;
        public int StreamSerial => 0;

        public IPacket? PeekNextPacket() => _next < packets.Count ? packets[_next] : null;
        public IPacket? GetNextPacket() => _next < packets.Count ? packets[_next++] : null;

        public long GetGranuleCount() => throw new NotSupportedException();
        public long SeekTo(long granulePos, int preRoll, GetPacketGranuleCount getPacketGranuleCount) => throw new NotSupportedException();
    }
}
