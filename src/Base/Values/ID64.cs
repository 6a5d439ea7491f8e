using System;
using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>An identity handed out by an <see cref="ID64Generator"/>; 0 is none.</summary>
[Serializable]
public struct ID64(long v) : IEquatable<ID64>, IComparable<ID64>
{
    public static readonly ID64 Zero;
    public static readonly object BoxedZero = Zero;

    [Stored] long value = v;

    public readonly long Value => value;

    public static implicit operator ID64(long v) => new(v);

    public static bool operator ==(ID64 a, ID64 b) => a.value == b.value;
    public static bool operator !=(ID64 a, ID64 b) => a.value != b.value;
    public static bool operator <(ID64 a, ID64 b) => a.value < b.value;
    public static bool operator <=(ID64 a, ID64 b) => a.value <= b.value;
    public static bool operator >(ID64 a, ID64 b) => a.value > b.value;
    public static bool operator >=(ID64 a, ID64 b) => a.value >= b.value;

    public readonly bool Equals(ID64 other) => value == other.value;
    public override readonly bool Equals(object? other) => other is ID64 id && value == id.value;
    public readonly int CompareTo(ID64 other) => value.CompareTo(other.value);
    public override readonly int GetHashCode() => (int)value ^ (int)(value >> 32);
    public override readonly string ToString() => $"ID64: {value:x}";
}

/// <summary>Counts ids up from 1, on any thread. Keep it in a static field and call it there: a copy counts on its own.</summary>
public struct ID64Generator
{
    public static ID64Generator Default;

    long _gen;

    public ID64 GenerateUUID() => Interlocked.Increment(ref _gen);
}
