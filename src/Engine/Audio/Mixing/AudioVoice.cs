using System.Threading;

namespace Engine;

/// <summary>
/// One source's place in the mixer. The main thread writes orders under the mixer's lock, the mixer reports how far it has come.
/// </summary>
sealed class AudioVoice
{
    /// <summary>Counts the starts: a report that belongs to an earlier one is ignored.</summary>
    int _start;
    AudioOrder _order;

    // Reported by the mixer.
    int _reportedStart;
    double _reportedPosition;
    bool _reportedEnd;

    // The order that the mixer carries out; only its thread uses it.
    internal AudioOrder Current;
    internal AudioCursor Cursor;
    internal bool IsMixed;

    internal bool HasEnded => Volatile.Read(ref _reportedStart) == _start && _reportedEnd;

    /// <summary>Seconds into the clip; null before the mixer has begun.</summary>
    internal double? Position => Volatile.Read(ref _reportedStart) == _start ? _reportedPosition : null;

    internal void Restart() => _start++;

    internal void Order(AudioOrder order) => _order = order with { Start = _start };

    /// <summary>Main thread or mixer, under the lock.</summary>
    internal void TakeOrder() => Current = _order;

    internal void Report(double position, bool hasEnded)
    {
        (_reportedPosition, _reportedEnd) = (position, hasEnded);
        Volatile.Write(ref _reportedStart, Current.Start);
    }
}
