using System;
using NLayer;

namespace Engine;

/// <summary>
/// What a frame of an MP3 file says of one channel, for 576 samples: how strong each frequency is, in bands that have a scale each. What begins suddenly is
/// told in thirds, which follow each other band by band.
/// </summary>
sealed class Mp3Part
{
    internal const int Lines = 576;
    const int MostBands = 39, ShortBlock = 2, LargestNumber = 8206;

    /// <summary>Where the bands begin, for 44100, 48000 and 32000 samples a second, half and a quarter of them.</summary>
    static readonly int[][] s_long =
    [
        [0, 4, 8, 12, 16, 20, 24, 30, 36, 44, 52, 62, 74, 90, 110, 134, 162, 196, 238, 288, 342, 418, 576],
        [0, 4, 8, 12, 16, 20, 24, 30, 36, 42, 50, 60, 72, 88, 106, 128, 156, 190, 230, 276, 330, 384, 576],
        [0, 4, 8, 12, 16, 20, 24, 30, 36, 44, 54, 66, 82, 102, 126, 156, 194, 240, 296, 364, 448, 550, 576],
        [0, 6, 12, 18, 24, 30, 36, 44, 54, 66, 80, 96, 116, 140, 168, 200, 238, 284, 336, 396, 464, 522, 576],
        [0, 6, 12, 18, 24, 30, 36, 44, 54, 66, 80, 96, 114, 136, 162, 194, 232, 278, 330, 394, 464, 540, 576],
        [0, 6, 12, 18, 24, 30, 36, 44, 54, 66, 80, 96, 116, 140, 168, 200, 238, 284, 336, 396, 464, 522, 576],
        [0, 6, 12, 18, 24, 30, 36, 44, 54, 66, 80, 96, 116, 140, 168, 200, 238, 284, 336, 396, 464, 522, 576],
        [0, 6, 12, 18, 24, 30, 36, 44, 54, 66, 80, 96, 116, 140, 168, 200, 238, 284, 336, 396, 464, 522, 576],
        [0, 12, 24, 36, 48, 60, 72, 88, 108, 132, 160, 192, 232, 280, 336, 400, 476, 566, 568, 570, 572, 574, 576],
    ];
    /// <summary>The same for thirds.</summary>
    static readonly int[][] s_short =
    [
        [0, 4, 8, 12, 16, 22, 30, 40, 52, 66, 84, 106, 136, 192],
        [0, 4, 8, 12, 16, 22, 28, 38, 50, 64, 80, 100, 126, 192],
        [0, 4, 8, 12, 16, 22, 30, 42, 58, 78, 104, 138, 180, 192],
        [0, 4, 8, 12, 18, 24, 32, 42, 56, 74, 100, 132, 174, 192],
        [0, 4, 8, 12, 18, 26, 36, 48, 62, 80, 104, 136, 180, 192],
        [0, 4, 8, 12, 18, 26, 36, 48, 62, 80, 104, 134, 174, 192],
        [0, 4, 8, 12, 18, 26, 36, 48, 62, 80, 104, 134, 174, 192],
        [0, 4, 8, 12, 18, 26, 36, 48, 62, 80, 104, 134, 174, 192],
        [0, 8, 16, 24, 36, 52, 72, 96, 124, 160, 162, 164, 166, 192],
    ];
    static readonly int[] s_lowBits = [0, 0, 0, 0, 3, 1, 1, 1, 2, 2, 2, 3, 3, 3, 4, 4], s_highBits = [0, 1, 2, 3, 0, 1, 2, 3, 1, 2, 3, 1, 2, 3, 2, 3];
    /// <summary>How many scales have the same number of bits, in four groups; for long blocks, short ones, and those that are long below and short above.</summary>
    static readonly int[][][] s_groups =
    [
        [[6, 5, 5, 5], [9, 9, 9, 9], [8, 9, 9, 9]],
        [[6, 5, 5, 5], [9, 9, 9, 9], [6, 9, 9, 9]],
        [[6, 5, 7, 3], [9, 9, 12, 6], [6, 9, 12, 6]],
        [[11, 10, 0, 0], [18, 18, 0, 0], [15, 18, 0, 0]],
        [[7, 7, 7, 0], [12, 12, 12, 0], [6, 15, 12, 0]],
        [[6, 6, 6, 3], [12, 9, 9, 6], [6, 12, 9, 6]],
        [[8, 8, 5, 0], [15, 12, 9, 0], [6, 18, 9, 0]],
    ];
    /// <summary>High notes can be raised by so much without a word on each.</summary>
    static readonly int[] s_raised = [0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1, 1, 1, 1, 2, 2, 3, 3, 3, 2, 0];
    static readonly float[] s_powers = MakePowers();

    readonly int[] _scales = new int[MostBands], _tables = new int[3], _thirdGains = new int[3];
    int _length, _pairs, _gain, _scaleCode, _firstEnd, _secondEnd, _scaleStep, _foursTable;
    bool _isRaised;

    internal readonly float[] Values = new float[Lines];
    internal readonly int[] Widths = new int[MostBands];
    /// <summary>For the second channel: where between the two each band is heard; below 0 when it does not say.</summary>
    internal readonly int[] Places = new int[MostBands];

    /// <summary>0 for long blocks, 1 and 3 for those before and behind short ones, 2 for short ones.</summary>
    internal int Block { get; private set; }
    internal bool IsMixed { get; private set; }
    internal int Bands { get; private set; }
    /// <summary>As many of the bands are not in thirds.</summary>
    internal int LongBands { get; private set; }
    /// <summary>In files of the later versions: whether places are in large steps.</summary>
    internal bool HasLargeSteps => (_scaleCode & 1) != 0;

    internal void ReadHead(Mp3Frame frame)
    {
        bool isFirst = frame.Version == MpegVersion.Version1;
        int rate = frame.SampleRateIndex + (isFirst ? 0 : frame.Version == MpegVersion.Version2 ? 3 : 6);
        (_length, _pairs, _gain, _scaleCode) = (frame.ReadBits(12), frame.ReadBits(9), frame.ReadBits(8), frame.ReadBits(isFirst ? 4 : 9));
        (Block, IsMixed) = (0, false);
        Array.Clear(_thirdGains);
        if (frame.ReadBits(1) != 0)
        {
            (Block, IsMixed) = (frame.ReadBits(2), frame.ReadBits(1) != 0);
            (_tables[0], _tables[1]) = (frame.ReadBits(5), frame.ReadBits(5));
            for (int i = 0; i < 3; i++) _thirdGains[i] = frame.ReadBits(3);
            (_firstEnd, _secondEnd) = (Block == ShortBlock ? 3 * s_short[rate][3] : s_long[rate][8], Lines);
        }
        else
        {
            for (int i = 0; i < 3; i++) _tables[i] = frame.ReadBits(5);
            int first = frame.ReadBits(4) + 1, second = first + frame.ReadBits(3) + 1;
            (_firstEnd, _secondEnd) = (s_long[rate][first], s_long[rate][Math.Min(second, 22)]);
        }
        IsMixed &= Block == ShortBlock;
        _isRaised = isFirst ? frame.ReadBits(1) != 0 : _scaleCode >= 500;
        (_scaleStep, _foursTable) = (frame.ReadBits(1) + 1, Mp3Codes.Fours + frame.ReadBits(1));
        MeasureBands(s_long[rate], s_short[rate], isFirst ? 8 : 6);
    }

    void MeasureBands(int[] longs, int[] shorts, int mixed)
    {
        LongBands = Block != ShortBlock ? 22 : IsMixed ? mixed : 0;
        Bands = LongBands;
        for (int i = 0; i < LongBands; i++) Widths[i] = longs[i + 1] - longs[i];
        for (int i = IsMixed ? 3 : 0; i < 13 && Block == ShortBlock; i++)
        {
            for (int third = 0; third < 3; third++) Widths[Bands++] = shorts[i + 1] - shorts[i];
        }
    }

    /// <param name="before">The part before this one in the same frame, if there is one.</param>
    /// <param name="same">Which groups of scales are those of the part before, a bit for each.</param>
    internal void ReadContent(ref Mp3Bits bits, Mp3Frame frame, bool hasPlaces, Mp3Part? before, int same)
    {
        int end = bits.Place + _length;
        if (frame.Version == MpegVersion.Version1)
        {
            int low = s_lowBits[_scaleCode], high = s_highBits[_scaleCode];
            ReadScales(ref bits, 0, [low, low, high, high], 7, before, same);
        }
        else ReadLaterScales(ref bits, hasPlaces);
        ReadValues(ref bits, end);
        bits.Place = end;
        Scale();
    }

    void ReadLaterScales(ref Mp3Bits bits, bool hasPlaces)
    {
        int code = hasPlaces ? _scaleCode >> 1 : _scaleCode;
        (int group, int a, int b, int c, int d) = (hasPlaces, code) switch
        {
            (false, < 400) => (1, (code >> 4) / 5, (code >> 4) % 5, code >> 2 & 3, code & 3),
            (false, < 500) => (2, (code - 400 >> 2) / 5, (code - 400 >> 2) % 5, code - 400 & 3, 0),
            (false, _) => (3, (code - 500) / 3, (code - 500) % 3, 0, 0),
            (true, < 180) => (4, code / 36, code % 36 / 6, code % 6, 0),
            (true, < 244) => (5, code - 180 >> 4, code - 180 >> 2 & 3, code - 180 & 3, 0),
            _ => (6, (code - 244) / 3, (code - 244) % 3, 0, 0),
        };
        _isRaised &= !hasPlaces;
        ReadScales(ref bits, group, [a, b, c, d], -1, null, 0);
    }

    /// <param name="nowhere">The place that says nothing; below 0 it is the largest that fits.</param>
    void ReadScales(ref Mp3Bits bits, int kind, scoped ReadOnlySpan<int> sizes, int nowhere, Mp3Part? before, int same)
    {
        int[] groups = s_groups[kind][Block != ShortBlock ? 0 : IsMixed ? 2 : 1];
        int band = 0;
        for (int group = 0; group < 4; group++)
        {
            int none = nowhere >= 0 ? nowhere : sizes[group] == 0 ? -1 : (1 << sizes[group]) - 1;
            for (int i = 0; i < groups[group]; i++, band++)
            {
                _scales[band] = before != null && (same >> 3 - group & 1) != 0 ? before._scales[band] : bits.Read(sizes[group]);
                Places[band] = _scales[band] == none ? -1 : _scales[band];
            }
        }
        _scales.AsSpan(band).Clear();
    }

    void ReadValues(ref Mp3Bits bits, int end)
    {
        int at = 0, pairs = Math.Min(2 * _pairs, Lines);
        while (at < pairs)
        {
            int table = _tables[at < _firstEnd ? 0 : at < _secondEnd ? 1 : 2], extra = Mp3Codes.ExtraBits(table);
            int pair = bits.ReadCode(Mp3Codes.Find(table));
            Values[at++] = ReadNumber(ref bits, pair >> 4, extra);
            Values[at++] = ReadNumber(ref bits, pair & 15, extra);
        }
        short[]? fours = Mp3Codes.Find(_foursTable);
        while (at <= Lines - 4 && bits.Place < end)
        {
            int four = bits.ReadCode(fours);
            for (int i = 3; i >= 0; i--) Values[at++] = ReadNumber(ref bits, four >> i & 1, 0);
            // The last one may reach beyond the end; then it was none.
            if (bits.Place > end) at -= 4;
        }
        Values.AsSpan(at).Clear();
    }

    static float ReadNumber(ref Mp3Bits bits, int number, int extra)
    {
        if (number == 15 && extra > 0) number += bits.Read(extra);
        return number == 0 ? 0 : bits.Read(1) != 0 ? -s_powers[number] : s_powers[number];
    }

    void Scale()
    {
        for (int band = 0, at = 0; band < Bands; at += Widths[band++])
        {
            bool isLong = band < LongBands;
            int quarters = _gain - 210 - 2 * _scaleStep * (_scales[band] + (_isRaised && isLong ? s_raised[band] : 0));
            if (!isLong) quarters -= 8 * _thirdGains[(band - LongBands) % 3];
            float factor = MathF.Pow(2, quarters / 4f);
            foreach (ref float value in Values.AsSpan(at, Widths[band])) value *= factor;
        }
    }

    static float[] MakePowers()
    {
        var powers = new float[LargestNumber + 1];
        for (int i = 0; i < powers.Length; i++) powers[i] = (float)Math.Pow(i, 4.0 / 3);
        return powers;
    }
}
