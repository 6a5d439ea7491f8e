using System;
using System.Buffers.Binary;
using System.Collections.Generic;
using System.IO;
using NVorbis;

namespace Engine;

/// <summary>
/// Takes the packets of a sound out of an OGG file. Its pages carry them in segments: a packet ends with the first one that is not full, which may be an
/// empty one at the start of the next page.
/// </summary>
sealed class OggFile
{
    const int PageHead = 27, FullSegment = 255;
    const int Continues = 1, Begins = 2, Ends = 4;

    static readonly uint[] s_checkSums = MakeCheckSums();

    readonly List<byte> _unfinished = [];
    bool _isStartMissing;

    /// <exception cref="InvalidDataException">The file is damaged, or holds something else than one sound.</exception>
    internal OggFile(ReadOnlySpan<byte> file)
    {
        int? sound = null;
        bool isEnded = false;
        for (int at = 0; at < file.Length;)
        {
            // Other programs may have written notes of their own behind the last page.
            if (isEnded && !IsOgg(file[at..])) break;
            int length = MeasurePage(file[at..]);
            if (length == 0) throw new InvalidDataException($"the OGG file is damaged or cut off at byte {at}");
            ReadOnlySpan<byte> page = file.Slice(at, length);
            int stream = BinaryPrimitives.ReadInt32LittleEndian(page[14..]);
            if ((page[5] & Begins) != 0 && page[(PageHead + page[26])..].StartsWith("\u0001vorbis"u8))
            {
                if (sound != null) throw new InvalidDataException("the OGG file holds several sounds");
                sound = stream;
            }
            if (stream == sound)
            {
                AddPackets(page);
                isEnded = (page[5] & Ends) != 0;
            }
            at += length;
        }
        if (sound == null) throw new InvalidDataException("the OGG file holds no Vorbis sound, but another kind, such as Opus or FLAC");
    }

    /// <summary>The last one of each page tells how many samples there are up to its end.</summary>
    internal List<OggPacket> Packets { get; } = [];

    internal static bool IsOgg(ReadOnlySpan<byte> file) => file.StartsWith("OggS"u8);

    void AddPackets(ReadOnlySpan<byte> page)
    {
        ReadOnlySpan<byte> segments = page.Slice(PageHead, page[26]), data = page[(PageHead + segments.Length)..];
        bool goesOn = (page[5] & Continues) != 0;
        if (!goesOn) _unfinished.Clear();
        _isStartMissing = goesOn && (_isStartMissing || _unfinished.Count == 0);
        int before = Packets.Count;
        foreach (byte segment in segments)
        {
            _unfinished.AddRange(data[..segment]);
            data = data[segment..];
            if (segment == FullSegment) continue;
            if (!_isStartMissing && _unfinished.Count > 0) Packets.Add(new OggPacket([.. _unfinished]));
            _unfinished.Clear();
            _isStartMissing = false;
        }
        if (Packets.Count > before) Packets[^1].GranulePosition = BinaryPrimitives.ReadInt64LittleEndian(page[6..]);
    }

    /// <summary>0 for a page that is damaged.</summary>
    static int MeasurePage(ReadOnlySpan<byte> file)
    {
        if (!IsOgg(file) || file.Length < PageHead || file.Length < PageHead + file[26]) return 0;
        int length = PageHead + file[26];
        foreach (byte segment in file.Slice(PageHead, file[26])) length += segment;
        if (file.Length < length) return 0;
        uint sum = 0;
        for (int i = 0; i < length; i++)
        {
            // It is the sum of the page with zeros in its own place.
            int value = i is >= 22 and < 26 ? 0 : file[i];
            sum = sum << 8 ^ s_checkSums[(byte)(sum >> 24) ^ value];
        }
        return sum == BinaryPrimitives.ReadUInt32LittleEndian(file[22..]) ? length : 0;
    }

    static uint[] MakeCheckSums()
    {
        var sums = new uint[256];
        for (uint i = 0; i < 256; i++)
        {
            uint sum = i << 24;
            for (int bit = 0; bit < 8; bit++) sum = sum << 1 ^ ((sum & 0x80000000) != 0 ? 0x04C11DB7u : 0);
            sums[i] = sum;
        }
        return sums;
    }
}

sealed class OggPacket(byte[] data) : DataPacket
{
    int _at;

    internal ReadOnlySpan<byte> Data => data;

    protected override int TotalBits => data.Length * 8;

    protected override int ReadNextByte() => _at < data.Length ? data[_at++] : -1;

    public override void Reset()
    {
        _at = 0;
        base.Reset();
    }
}
