using System;

namespace Engine;

/// <summary>Walks through a clip at any speed and adds it to the output.</summary>
struct AudioCursor
{
    AudioSamples? _samples;
    double _frame;
    float _left, _right;
    int _start;

    internal readonly double Time => _samples == null ? 0 : _frame / _samples.Rate;

    internal readonly bool IsSilent => _left == 0 && _right == 0;

    /// <summary>Adds one block; the volume glides to the ordered one over it, so that no change clicks. False at the end of the clip.</summary>
    internal bool Mix(in AudioOrder order, Span<float> output, int rate)
    {
        if (order.Samples != null && (order.Start != _start || _samples != order.Samples)) Begin(order);
        if (_samples == null) return false;

        var (targetLeft, targetRight) = order.Samples == null ? (0f, 0f) : (order.Left, order.Right);
        int frames = output.Length / 2;
        float stepLeft = (targetLeft - _left) / frames, stepRight = (targetRight - _right) / frames;
        double step = (double)order.Pitch * _samples.Rate / rate;
        bool goesOn = true;
        for (int i = 0; i < frames; i++)
        {
            if ((_frame >= _samples.Length || _frame < 0) && !Wrap(order.Loop))
            {
                goesOn = false;
                break;
            }
            int at = (int)_frame, next = at + 1 < _samples.Length ? at + 1 : order.Loop ? 0 : at;
            float share = (float)(_frame - at);
            _left += stepLeft;
            _right += stepRight;
            output[i * 2] += Sample(at, next, share, 0) * _left;
            output[i * 2 + 1] += Sample(at, next, share, _samples.Channels - 1) * _right;
            _frame += step;
        }
        (_left, _right) = (targetLeft, targetRight);
        // The end is seen in the block that reaches it, not in the one after.
        return goesOn && (order.Loop || (_frame < _samples.Length && _frame >= 0));
    }

    void Begin(in AudioOrder order)
    {
        (_samples, _start) = (order.Samples, order.Start);
        _frame = Math.Min(order.Time * _samples!.Rate, _samples.Length);
        (_left, _right) = (order.Left, order.Right);
    }

    bool Wrap(bool loop)
    {
        if (!loop) return false;
        _frame %= _samples!.Length;
        if (_frame < 0) _frame += _samples.Length;
        return true;
    }

    readonly float Sample(int at, int next, float share, int channel)
    {
        const float Unit = 1 / 32768f;
        int channels = _samples!.Channels;
        float a = _samples.Data[at * channels + channel], b = _samples.Data[next * channels + channel];
        return (a + (b - a) * share) * Unit;
    }
}
