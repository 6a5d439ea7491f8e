using System;

namespace Engine;

/// <summary>Living particles, the oldest first. Most die in the order of their birth, which costs nothing here.</summary>
sealed class ParticleStore
{
    Particle[] _particles = [];
    int _start, _end;

    internal int Count => _end - _start;
    internal Span<Particle> Living => _particles.AsSpan(_start, Count);

    internal void Clear() => _start = _end = 0;

    internal ref Particle Add()
    {
        if (_end == _particles.Length) MakeRoom();
        return ref _particles[_end++];
    }

    /// <summary>Closes the gaps that the dead have left, from the given one of the living on.</summary>
    internal void RemoveDead(int first)
    {
        if (first == 0)
        {
            while (_start < _end && _particles[_start].Age >= _particles[_start].Lifetime) _start++;
        }
        int kept = _start + first;
        for (int i = kept; i < _end; i++)
        {
            if (_particles[i].Age >= _particles[i].Lifetime) continue;
            if (kept != i) _particles[kept] = _particles[i];
            kept++;
        }
        _end = kept;
    }

    internal void DropOldest() => _start++;
    internal void DropYoungest(int limit) => _end = Math.Min(_end, _start + Math.Max(0, limit));

    /// <summary>A system whose count stays the same soon needs no new memory.</summary>
    void MakeRoom()
    {
        int count = Count;
        Particle[] target = count >= _particles.Length * 3 / 4 ? new Particle[Math.Max(16, count * 2)] : _particles;
        Living.CopyTo(target);
        (_particles, _start, _end) = (target, 0, count);
    }
}
