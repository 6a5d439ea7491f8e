/*
 * Turns the 576 frequency values of one Mp3Part into as many samples. Run sorts the values into 32
 * bands of 18, mixes neighbouring bands at their borders, makes 18 successive samples of each
 * band, and joins the 32 band samples of each moment into 32 output samples. The second half of
 * each band's block and a ring of the last 16 wave sets outlast a call. So an instance belongs to
 * one channel, and its parts must come in playing order.
 */
using System;
using System.Numerics;

namespace Engine;

/// <summary>Makes the samples of one channel of an MP3 file out of the strength of its frequencies.</summary>
sealed class Mp3Synthesis
{
    /// <summary>
    /// A block has 36 samples but gets room for 48, so that Add can step through it in whole
    /// vectors of 4, 8 or 16 floats. Kept has to stay a power of two, because Mix wraps around with
    /// a mask.
    /// </summary>
    const int Bands = 32, Slots = 18, BlockLength = 36, BlockRoom = 48, Waves = 64, Kept = 16 * Waves;

    /// <summary>What the standard lays over the waves, in 65536ths; the second half is the first one turned round.</summary>
    static readonly int[] s_halfWindow =
    [
        0, -1, -1, -1, -1, -1, -1, -2, -2, -2, -2, -3, -3, -4, -4, -5, -5, -6, -7, -7, -8, -9, -10, -11, -13, -14, -16, -17, -19, -21, -24, -26,
        -29, -31, -35, -38, -41, -45, -49, -53, -58, -63, -68, -73, -79, -85, -91, -97, -104, -111, -117, -125, -132, -139, -147, -154, -161, -169,
        -176, -183, -190, -196, -202, -208, 213, 218, 222, 225, 227, 228, 228, 227, 224, 221, 215, 208, 200, 189, 177, 163, 146, 127, 106, 83, 57,
        29, -2, -36, -72, -111, -153, -197, -244, -294, -347, -401, -459, -519, -581, -645, -711, -779, -848, -919, -991, -1064, -1137, -1210,
        -1283, -1356, -1428, -1498, -1567, -1634, -1698, -1759, -1817, -1870, -1919, -1962, -2001, -2032, -2057, -2075, -2085, -2087, -2080, -2063,
        2037, 2000, 1952, 1893, 1822, 1739, 1644, 1535, 1414, 1280, 1131, 970, 794, 605, 402, 185, -45, -288, -545, -814, -1095, -1388, -1692,
        -2006, -2330, -2663, -3004, -3351, -3705, -4063, -4425, -4788, -5153, -5517, -5879, -6237, -6589, -6935, -7271, -7597, -7910, -8209, -8491,
        -8755, -8998, -9219, -9416, -9585, -9727, -9838, -9916, -9959, -9966, -9935, -9863, -9750, -9592, -9389, -9139, -8840, -8492, -8092, -7640,
        -7134, 6574, 5959, 5288, 4561, 3776, 2935, 2037, 1082, 70, -998, -2122, -3300, -4533, -5818, -7154, -8540, -9975, -11455, -12980, -14548,
        -16155, -17799, -19478, -21189, -22929, -24694, -26482, -28289, -30112, -31947, -33791, -35640, -37489, -39336, -41176, -43006, -44821,
        -46617, -48390, -50137, -51853, -53534, -55178, -56778, -58333, -59838, -61289, -62684, -64019, -65290, -66494, -67629, -68692, -69679,
        -70590, -71420, -72169, -72835, -73415, -73908, -74313, -74630, -74856, -74992, 75038,
    ];
    /// <summary>How much neighbouring bands hold of each other, at both sides of their border.</summary>
    static readonly (float Own, float Other)[] s_mirrors = Array.ConvertAll<float, (float, float)>(
        [-0.6f, -0.535f, -0.33f, -0.185f, -0.095f, -0.041f, -0.0142f, -0.0037f], static share => (1 / MathF.Sqrt(1 + share * share), share / MathF.Sqrt(1 + share * share)));

    /// <summary>
    /// Static fields are filled in the order they are written: above s_halfWindow, MakeWindow would
    /// find null.
    /// </summary>
    static readonly float[] s_window = MakeWindow(), s_waves = MakeWaves();
    /// <summary>For each kind of block, what each of its 18 frequencies adds to 36 samples.</summary>
    static readonly float[][] s_blocks = [MakeBlock(0), MakeBlock(1), MakeShortBlock(), MakeBlock(3)];

    readonly float[] _overlap = new float[Mp3Part.Lines], _samples = new float[Mp3Part.Lines], _ordered = new float[Mp3Part.Lines];
    readonly float[] _block = new float[BlockRoom], _history = new float[Kept];
    /// <summary>
    /// Start of the newest 64 values in _history. It moves downwards, so larger offsets from it are
    /// older.
    /// </summary>
    int _newest;

    /// <param name="step">From one sample to the next in the target.</param>
    internal void Run(Mp3Part part, Span<float> target, int step)
    {
        Order(part);
        // Borders between short blocks are left alone; a mixed part has just one between its two
        // long bands.
        Mirror(part.Block != 2 ? Bands - 1 : part.IsMixed ? 1 : 0);
        for (int band = 0; band < Bands; band++) Unfold(band, part.IsMixed && band < 2 ? 0 : part.Block);
        // Writes go up to target[575 * step], so with two channels the other one's samples in
        // between stay untouched.
        for (int slot = 0; slot < Slots; slot++) Mix(_samples.AsSpan(slot * Bands, Bands), target[(slot * Bands * step)..], step);
    }

    /// <summary>The thirds of a band follow each other; here each frequency has its three together.</summary>
    void Order(Mp3Part part)
    {
        int at = 0;
        for (int band = 0; band < part.LongBands; band++) at += part.Widths[band];
        part.Values.AsSpan(0, at).CopyTo(_ordered);
        for (int band = part.LongBands; band < part.Bands; band += 3)
        {
            int width = part.Widths[band];
            // With a width of 4, i = 5 is the second value of the second third and goes to 1 * 3 +
            // 1 = 4.
            for (int i = 0; i < 3 * width; i++) _ordered[at + i % width * 3 + i / width] = part.Values[at + i];
            at += 3 * width;
        }
    }

    void Mirror(int borders)
    {
        for (int border = 1; border <= borders; border++)
        {
            for (int i = 0; i < s_mirrors.Length; i++)
            {
                (float own, float other) = s_mirrors[i];
                // Eight of 18 values on each side take part, so no value is changed by two
                // borders. Both new values need both old ones, hence the single assignment.
                ref float below = ref _ordered[border * Slots - 1 - i], above = ref _ordered[border * Slots + i];
                (below, above) = (below * own - above * other, above * own + below * other);
            }
        }
    }

    /// <summary>Blocks are twice as long as what they are for, and overlap.</summary>
    void Unfold(int band, int kind)
    {
        Array.Clear(_block);
        for (int i = 0; i < Slots; i++) Add(_block, s_blocks[kind].AsSpan(i * BlockRoom, BlockRoom), _ordered[band * Slots + i]);
        for (int i = 0; i < Slots; i++)
        {
            // The overlap of the part before must be used up here before the next line replaces
            // it.
            float sample = _block[i] + _overlap[band * Slots + i];
            _overlap[band * Slots + i] = _block[Slots + i];
            // Odd bands hold their frequencies in reverse, which negating every second sample
            // undoes.
            _samples[i * Bands + band] = (band & i & 1) != 0 ? -sample : sample;
        }
    }

    /// <summary>Makes 32 samples out of one of each band, and of what the last 15 left.</summary>
    void Mix(ReadOnlySpan<float> bands, Span<float> target, int step)
    {
        // Kept is added so that the step down from 0 gives 960 and not a negative index. The 64
        // values overwritten there are the oldest.
        _newest = (_newest + Kept - Waves) % Kept;
        Span<float> waves = _history.AsSpan(_newest, Waves);
        waves.Clear();
        for (int band = 0; band < Bands; band++) Add(waves, s_waves.AsSpan(band * Waves, Waves), bands[band]);
        for (int i = 0; i < Bands; i++)
        {
            float sum = 0;
            // Even steps back take the first 32 values of a set, odd ones the last 32. With
            // _newest at 960 and j = 1, the index 1056 + i wraps to 32 + i.
            for (int j = 0; j < 16; j++) sum += _history[_newest + j * Waves + (j & 1) * Bands + i & Kept - 1] * s_window[j * Bands + i];
            target[i * step] = sum;
        }
    }

    static void Add(Span<float> target, ReadOnlySpan<float> wave, float strength)
    {
        if (strength == 0) return;
        // Lengths must be multiples of the vector size, or the last step throws for want of
        // elements.
        for (int i = 0; i < target.Length; i += Vector<float>.Count) (new Vector<float>(target[i..]) + new Vector<float>(wave[i..]) * strength).CopyTo(target[i..]);
    }

    static float[] MakeWindow()
    {
        var window = new float[512];
        // Beyond the middle the sign turns too, except at multiples of 64: entry 320 is that of
        // 192, but 321 is minus that of 191.
        for (int i = 0; i < window.Length; i++)
            window[i] = (i <= 256 ? s_halfWindow[i] : i % Waves == 0 ? s_halfWindow[512 - i] : -s_halfWindow[512 - i]) / 65536f;
        return window;
    }

    static float[] MakeWaves()
    {
        var waves = new float[Bands * Waves];
        for (int i = 0; i < waves.Length; i++) waves[i] = (float)Math.Cos((16 + i % Waves) * (2 * (i / Waves) + 1) * Math.PI / 64);
        return waves;
    }

    static float[] MakeBlock(int kind)
    {
        var block = new float[Slots * BlockRoom];
        for (int line = 0; line < Slots; line++)
        {
            for (int i = 0; i < BlockLength; i++)
            {
                // A block before short ones ends like them, one behind them begins so.
                int place = kind == 3 ? BlockLength - 1 - i : i;
                // Kind 1 rises for 18 samples, stays at 1 for 6, falls for 6 and is 0 for the last
                // 6. Kind 3 reverses this window but not the cosine, which goes on using i.
                double window = kind == 0 || place < 18 ? Math.Sin(Math.PI / 36 * (place + 0.5)) : place < 24 ? 1 : place < 30 ? Math.Sin(Math.PI / 12 * (place - 18 + 0.5)) : 0;
                block[line * BlockRoom + i] = (float)(window * Math.Cos(Math.PI / 72 * (2 * i + 19) * (2 * line + 1)));
            }
        }
        return block;
    }

    static float[] MakeShortBlock()
    {
        var block = new float[Slots * BlockRoom];
        for (int line = 0; line < Slots; line++)
        {
            for (int i = 0; i < 12; i++)
                block[line * BlockRoom + 6 + line % 3 * 6 + i] = (float)(Math.Sin(Math.PI / 12 * (i + 0.5)) * Math.Cos(Math.PI / 24 * (2 * i + 7) * (2 * (line / 3) + 1)));
        }
        return block;
    }
}
