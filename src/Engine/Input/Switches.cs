using System;

namespace Engine;

/// <summary>Keys or buttons with their edges: one that goes down and up between two frames still shows both.</summary>
sealed class Switches(int count)
{
    readonly bool[] _held = new bool[count], _down = new bool[count], _up = new bool[count];
    int _heldCount;

    internal bool AnyHeld => _heldCount > 0;

    internal bool IsHeld(int number) => Read(_held, number);
    internal bool WentDown(int number) => Read(_down, number);
    internal bool CameUp(int number) => Read(_up, number);

    internal void ForgetEdges()
    {
        Array.Clear(_down);
        Array.Clear(_up);
    }

    /// <summary>A key that repeats while it is held goes down only once.</summary>
    internal void Set(int number, bool held)
    {
        if ((uint)number >= (uint)count || _held[number] == held) return;
        _held[number] = held;
        _heldCount += held ? 1 : -1;
        (held ? _down : _up)[number] = true;
    }

    static bool Read(bool[] states, int number) => (uint)number < (uint)states.Length && states[number];
}
