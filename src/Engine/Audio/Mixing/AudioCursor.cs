using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Walks through a clip at any speed and adds it to the output.</summary>
struct AudioCursor
{
    /// <summary>Places in a clip are whole numbers of this part of a frame: they add up without error and need no rounding.</summary>
    const long Frame = 1L << 32;

    AudioSamples? _samples;
    long _place;
    float _left, _right;
    int _start;

    internal readonly double Time => _samples == null ? 0 : (double)_place / Frame / _samples.Rate;
    internal readonly bool IsSilent => _left == 0 && _right == 0;

    /// <summary>Adds one block; the volume glides to the ordered one over it, so that no change clicks. False at the end of the clip.</summary>
    internal bool Mix(in AudioOrder order, Span<float> output, int rate)
    {
        if (order.Samples != null && (order.Start != _start || _samples != order.Samples))
        {
            // What was heard until now fades under the new sound.
            if (_samples != null && !IsSilent) Glide(order with { Left = 0, Right = 0 }, output, rate);
            Begin(order);
        }
        if (_samples == null) return false;
        return Glide(order.Samples == null ? order with { Left = 0, Right = 0 } : order, output, rate);
    }

    void Begin(in AudioOrder order)
    {
        (_samples, _start) = (order.Samples, order.Start);
        long end = _samples!.Length * Frame;
        _place = (long)(Math.Min(order.Time * _samples.Rate, _samples.Length) * Frame);
        // Backwards the way leads from the clip's end to its start, and begins at its end.
        bool isStart = _place == 0 || (order.Pitch < 0 && _place == end);
        if (isStart && order.Pitch < 0) _place = Math.Max(end - Frame, 0);
        // The first sample is heard as it was recorded; further in, the sound would begin with a click.
        (_left, _right) = isStart ? (order.Left, order.Right) : (0, 0);
    }

    bool Glide(in AudioOrder order, Span<float> output, int rate)
    {
        var frames = MemoryMarshal.Cast<float, StereoFrame>(output);
        long end = _samples!.Length * Frame, step = (long)((double)order.Pitch * _samples.Rate / rate * Frame);
        var change = new StereoFrame((order.Left - _left) / frames.Length, (order.Right - _right) / frames.Length);
        while (!frames.IsEmpty && (IsInside(end) || Wrap(end, order.Loop)))
        {
            int count = Math.Min(frames.Length, CountInside(end - Frame, step));
            if (count > 0) AddRun(frames[..count], step, change);
            else AddLast(ref frames[0], order.Loop, step, change);
            frames = frames[Math.Max(count, 1)..];
        }
        (_left, _right) = (order.Left, order.Right);
        // The end is seen in the block that reaches it, not in the one after.
        return frames.IsEmpty && (order.Loop || IsInside(end));
    }

    readonly bool IsInside(long end) => _place >= 0 && _place < end;

    /// <summary>A clip without a single sample ends at once, also as a loop.</summary>
    bool Wrap(long end, bool loop)
    {
        if (!loop || end == 0) return false;
        _place %= end;
        if (_place < 0) _place += end;
        return true;
    }

    /// <summary>How many steps stay before the clip's last frame, which has no neighbour to blend with.</summary>
    readonly int CountInside(long last, long step)
    {
        if (_place >= last) return 0;
        long count = step > 0 ? (last - _place + step - 1) / step : step < 0 ? _place / -step + 1 : int.MaxValue;
        return (int)Math.Min(count, int.MaxValue);
    }

    /// <summary>The loop that nearly all of the mixer's time goes to: nothing is checked or looked up in it.</summary>
    void AddRun(Span<StereoFrame> output, long step, StereoFrame change)
    {
        int channels = _samples!.Channels;
        ref short data = ref MemoryMarshal.GetArrayDataReference(_samples.Data);
        var (place, left, right) = (_place, _left, _right);
        if (channels == 1)
        {
            foreach (ref StereoFrame frame in output)
            {
                float sample = Blend(ref Unsafe.Add(ref data, (nint)(place >> 32)), 1, (uint)place);
                left += change.Left;
                right += change.Right;
                frame.Left += sample * left;
                frame.Right += sample * right;
                place += step;
            }
        }
        else
        {
            foreach (ref StereoFrame frame in output)
            {
                ref short first = ref Unsafe.Add(ref data, (nint)(place >> 32) * 2);
                left += change.Left;
                right += change.Right;
                frame.Left += Blend(ref first, 2, (uint)place) * left;
                frame.Right += Blend(ref Unsafe.Add(ref first, 1), 2, (uint)place) * right;
                place += step;
            }
        }
        (_place, _left, _right) = (place, left, right);
    }

    /// <summary>After the last frame comes the first one of a loop.</summary>
    void AddLast(ref StereoFrame output, bool loop, long step, StereoFrame change)
    {
        short[] data = _samples!.Data;
        int channels = _samples.Channels, at = data.Length - channels, next = loop ? 0 : at;
        _left += change.Left;
        _right += change.Right;
        output.Left += Blend(data[at], data[next], (uint)_place) * _left;
        output.Right += Blend(data[at + channels - 1], data[next + channels - 1], (uint)_place) * _right;
        _place += step;
    }

    static float Blend(ref short first, int next, uint share) => Blend(first, Unsafe.Add(ref first, next), share);

    static float Blend(short a, short b, uint share)
    {
        const float Unit = 1 / 32768f, Share = 1f / Frame;
        // Signed: processors turn unsigned numbers into floats the long way round.
        return (a + (b - a) * ((int)(share >> 1) * (2 * Share))) * Unit;
    }

    struct StereoFrame(float left, float right)
    {
        internal float Left = left, Right = right;
    }
}
