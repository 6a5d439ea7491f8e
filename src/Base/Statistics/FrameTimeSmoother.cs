using System;
using System.Numerics;

namespace Morvek.Base;

/// <summary>The average of the latest samples, over a ring whose length is a power of two.</summary>
public sealed class FrameTimeSmoother
{
    public const int DefaultSampleNum = 15;

    readonly float[] samples;
    int size;
    int cur;
    readonly int sampleNum;

    public FrameTimeSmoother(int sampleNum)
    {
        if (sampleNum <= 0) sampleNum = DefaultSampleNum;
        ArgumentOutOfRangeException.ThrowIfGreaterThan(sampleNum, 1 << 30);
        samples = new float[BitOperations.RoundUpToPowerOf2((uint)sampleNum)];
        this.sampleNum = samples.Length - 1;
    }

    public FrameTimeSmoother Add(float dt)
    {
        if (size < samples.Length) size++;
        samples[cur] = dt;
        cur = cur + 1 & sampleNum;
        return this;
    }

    public float Get()
    {
        if (size == 0) return 0;
        float sum = 0;
        for (int i = 0; i < size; i++) sum += samples[i];
        return sum / size;
    }

    public void Clear() => size = cur = 0;
}
