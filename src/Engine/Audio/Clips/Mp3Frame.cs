using System;
using System.Buffers.Binary;
using NLayer;

namespace Engine;

/// <summary>One of the pieces that an MP3 file is made of: a head of four bytes, perhaps a check sum, and a fraction of a second.</summary>
sealed class Mp3Frame : IMpegFrame
{
    const int HeadLength = 4, CheckSumLength = 2;

    /// <summary>In thousands of bits a second: for the layers of the first version, then for the first layer of the others, and for the rest.</summary>
    static readonly int[][] s_bitRates =
    [
        [0, 32, 64, 96, 128, 160, 192, 224, 256, 288, 320, 352, 384, 416, 448],
        [0, 32, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320, 384],
        [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320],
        [0, 32, 48, 56, 64, 80, 96, 112, 128, 144, 160, 176, 192, 224, 256],
        [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160],
    ];
    static readonly int[] s_rates = [44100, 48000, 32000];

    readonly byte[] _file;
    readonly int _at;
    readonly uint _head;
    int _bit;

    Mp3Frame(byte[] file, int at, uint head)
    {
        (_file, _at, _head) = (file, at, head);
        int padding = (int)(head >> 9) & 1;
        FrameLength = Layer == MpegLayer.LayerI ? (12 * BitRate / SampleRate + padding) * 4 : SampleCount / 8 * BitRate / SampleRate + padding;
        Reset();
    }

    /// <summary>Null where none begins.</summary>
    internal static Mp3Frame? Find(byte[] file, int at)
    {
        if (at + HeadLength > file.Length) return null;
        uint head = BinaryPrimitives.ReadUInt32BigEndian(file.AsSpan(at));
        // 11 bits that are set, then a version, a layer, and rates that exist. A bit rate of 0 is one of the encoder's own.
        bool isFrame = head >> 21 == 0x7FF && (head >> 19 & 3) != 1 && (head >> 17 & 3) != 0 && (head >> 12 & 15) is not (0 or 15) && (head >> 10 & 3) != 3;
        return isFrame ? new Mp3Frame(file, at, head) : null;
    }

    internal int End => _at + FrameLength;
    internal int Channels => ChannelMode == MpegChannelMode.Mono ? 1 : 2;
    internal ReadOnlySpan<byte> Data => _file.AsSpan(_at, Math.Min(FrameLength, _file.Length - _at));

    /// <summary>What lies behind all that was read with <see cref="ReadBits"/>.</summary>
    internal ReadOnlySpan<byte> Rest => Data[Math.Min((_bit + 7) / 8, Data.Length)..];

    internal bool IsLike(Mp3Frame other) => (Version, Layer, SampleRate, Channels) == (other.Version, other.Layer, other.SampleRate, other.Channels);

    public MpegVersion Version => (_head >> 19 & 3) switch { 3 => MpegVersion.Version1, 2 => MpegVersion.Version2, _ => MpegVersion.Version25 };
    public MpegLayer Layer => (MpegLayer)(4 - (_head >> 17 & 3));
    public bool HasCrc => (_head >> 16 & 1) == 0;
    public int BitRateIndex => (int)(_head >> 12) & 15;
    public int BitRate => 1000 * s_bitRates[Version == MpegVersion.Version1 ? (int)Layer - 1 : Layer == MpegLayer.LayerI ? 3 : 4][BitRateIndex];
    public int SampleRateIndex => (int)(_head >> 10) & 3;
    public int SampleRate => s_rates[SampleRateIndex] / (Version switch { MpegVersion.Version1 => 1, MpegVersion.Version2 => 2, _ => 4 });
    public int SampleCount => Layer == MpegLayer.LayerI ? 384 : Layer == MpegLayer.LayerIII && Version != MpegVersion.Version1 ? 576 : 1152;
    public MpegChannelMode ChannelMode => (MpegChannelMode)(_head >> 6 & 3);
    public int ChannelModeExtension => (int)(_head >> 4) & 3;
    public int FrameLength { get; }
    public bool IsCopyrighted => false;
    public bool IsCorrupted => false;

    public void Reset() => _bit = (HeadLength + (HasCrc ? CheckSumLength : 0)) * 8;

    public int ReadBits(int bitCount)
    {
        int bits = 0;
        for (; bitCount > 0; bitCount--, _bit++) bits = bits << 1 | _file[_at + _bit / 8] >> 7 - _bit % 8 & 1;
        return bits;
    }
}
