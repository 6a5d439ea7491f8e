/*
 * Holds its samples in an inline array, so it needs no heap allocation, and copying the struct
 * copies the whole history.
 */
using System.Runtime.CompilerServices;

namespace Morvek.Base;

/// <summary>The last five samples, kept inside the value itself.</summary>
public struct SFrameTimeSmoother
{
    public const int SmoothingDeltas = 5;

    [InlineArray(SmoothingDeltas)]
    struct Samples
    {
        float _0;
    }

    Samples _samples;
    short _cur;
    short _size;

    public readonly int Count => _size;

    public void Add(float dt)
    {
        _samples[_cur] = dt;
        // Five is no power of two, so the index wraps by remainder: after slot 4 comes slot 0, the
        // oldest sample.
        _cur = (short)((_cur + 1) % SmoothingDeltas);
        if (_size < SmoothingDeltas) _size++;
    }

    public readonly float Sum()
    {
        float sum = 0;
        for (int i = 0; i < _size; i++) sum += _samples[i];
        return sum;
    }

    public void Clear() => _size = _cur = 0;
}
