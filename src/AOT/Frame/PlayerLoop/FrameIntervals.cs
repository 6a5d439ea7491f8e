/*
 * Keeps recent frame times in a ring together with running sums, so mean and deviation need no
 * pass over the samples. Until Reset or Add brings a first sample, Interval is 0.
 */
using System;

namespace Morvek.Core;

/// <summary>Mean and spread of the latest frame intervals, kept as running sums.</summary>
sealed class FrameIntervals(int most)
{
    readonly (double Interval, double Square)[] _samples = new (double, double)[most];
    int _first, _count;
    double _sum, _squares;

    internal float Interval { get; private set; }
    internal float StandardDeviation { get; private set; }
    internal float Fps => 1000 / Interval;

    internal void Reset(float milliseconds)
    {
        (_first, _count, _sum, _squares) = (0, 0, 0, 0);
        Add(milliseconds, 1);
    }

    /// <summary>Takes a sample and forgets the oldest beyond the window.</summary>
    internal void Add(float milliseconds, int window)
    {
        while (_count >= window) RemoveFirst();
        // The window must be from 1 to the array's length, so that this slot is free.
        _samples[(_first + _count++) % _samples.Length] = (milliseconds, (double)milliseconds * milliseconds);
        _sum += milliseconds;
        _squares += (double)milliseconds * milliseconds;
        double mean = _sum / _count;
        Interval = (float)mean;
        // Rounding in the sums can push the variance just below 0, where Sqrt gives NaN.
        StandardDeviation = (float)Math.Sqrt(Math.Max(_squares / _count - mean * mean, 0));
    }

    void RemoveFirst()
    {
        _sum -= _samples[_first].Interval;
        _squares -= _samples[_first].Square;
        _first = (_first + 1) % _samples.Length;
        _count--;
    }
}
