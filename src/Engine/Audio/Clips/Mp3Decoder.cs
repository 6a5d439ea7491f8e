using System;
using NLayer;

namespace Engine;

/// <summary>Unpacks the frames of one MP3 file, in their order.</summary>
sealed class Mp3Decoder
{
    /// <summary>A frame can use so many bytes that earlier ones left.</summary>
    const int MostLeft = 511, LongestFrame = 2048;

    readonly byte[] _data = new byte[MostLeft + LongestFrame];
    /// <summary>Two for each channel, one after the other.</summary>
    readonly Mp3Part[] _parts = [new(), new(), new(), new()];
    readonly Mp3Synthesis[] _channels = [new(), new()];
    int _length;

    /// <summary>False when the frame needs what is not there: at the start of a piece that was cut out.</summary>
    internal bool Decode(Mp3Frame frame, Span<float> target)
    {
        bool isFirst = frame.Version == MpegVersion.Version1;
        int channels = frame.Channels, count = isFirst ? 2 : 1;
        frame.Reset();
        int left = frame.ReadBits(isFirst ? 9 : 8);
        frame.ReadBits((isFirst, channels) switch { (true, 1) => 5, (true, _) => 3, (false, 1) => 1, _ => 2 });
        int same = isFirst ? frame.ReadBits(4 * channels) : 0;
        for (int i = 0; i < count * channels; i++) _parts[i].ReadHead(frame);
        if (!Collect(frame.Rest, left)) return false;

        var bits = new Mp3Bits(_data.AsSpan(0, _length));
        bool isJoint = frame.ChannelMode == MpegChannelMode.JointStereo, hasPlaces = isJoint && (frame.ChannelModeExtension & 1) != 0;
        for (int i = 0; i < count * channels; i++)
        {
            int channel = i % channels;
            _parts[i].ReadContent(ref bits, frame, hasPlaces && channel == 1, i < channels ? null : _parts[i - channels], same >> 4 * (channels - 1 - channel) & 15);
            if (channel == 1 && isJoint) Mp3Stereo.Separate(_parts[i - 1], _parts[i], isFirst, hasPlaces, (frame.ChannelModeExtension & 2) != 0);
        }
        for (int i = 0; i < count * channels; i++) _channels[i % channels].Run(_parts[i], target[(i / channels * Mp3Part.Lines * channels + i % channels)..], channels);
        return true;
    }

    bool Collect(ReadOnlySpan<byte> data, int left)
    {
        int kept = Math.Min(left, _length);
        _data.AsSpan(_length - kept, kept).CopyTo(_data);
        data.CopyTo(_data.AsSpan(kept));
        _length = kept + data.Length;
        return kept == left;
    }
}
