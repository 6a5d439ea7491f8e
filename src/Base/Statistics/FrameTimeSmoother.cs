/*
 * Keeps the latest samples in a ring that Add overwrites from the oldest on, and averages them
 * anew in each Get.
 */
using System;
using System.Numerics;

namespace Morvek.Base;

/// <summary>The average of the latest samples, over a ring whose length is a power of two.</summary>
public sealed class FrameTimeSmoother
{
    public const int DefaultSampleNum = 15;

    readonly float[] _samples;
    int _size;
    int _cur;
    readonly int _indexMask;

    public FrameTimeSmoother(int sampleNum)
    {
        if (sampleNum <= 0) sampleNum = DefaultSampleNum;
        // Above 2^30 the next power of two would be 2^31, more than an array can hold.
        ArgumentOutOfRangeException.ThrowIfGreaterThan(sampleNum, 1 << 30);
        _samples = new float[BitOperations.RoundUpToPowerOf2((uint)sampleNum)];
        _indexMask = _samples.Length - 1;
    }

    public FrameTimeSmoother Add(float dt)
    {
        if (_size < _samples.Length) _size++;
        _samples[_cur] = dt;
        // The addition binds before the mask: with the default 15 rounded up to 16 slots, index 15
        // goes to 16 & 15 = 0.
        _cur = _cur + 1 & _indexMask;
        return this;
    }

    public float Get()
    {
        if (_size == 0) return 0;
        float sum = 0;
        // Order does not matter to a sum, and until the ring is full the samples fill slots 0 to
        // _size - 1.
        for (int i = 0; i < _size; i++) sum += _samples[i];
        return sum / _size;
    }

    public void Clear() => _size = _cur = 0;
}
