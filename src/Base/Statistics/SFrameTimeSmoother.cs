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

    Samples samples;
    short cur;
    short size;

    public readonly int Count => size;

    public void Add(float dt)
    {
        samples[cur] = dt;
        cur = (short)((cur + 1) % SmoothingDeltas);
        if (size < SmoothingDeltas) size++;
    }

    public readonly float Sum()
    {
        float sum = 0;
        for (int i = 0; i < size; i++) sum += samples[i];
        return sum;
    }

    public void Clear() => size = cur = 0;
}
