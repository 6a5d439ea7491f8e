using System;
using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>An identity handed out by an <see cref="ID32Generator"/>; 0 is none.</summary>
[Serializable]
public struct ID32(int v) : IEquatable<ID32>, IComparable<ID32>
{
    public static readonly ID32 Zero;
    public static readonly object BoxedZero = Zero;

    [Stored] int value = v;

    public readonly int Value => value;

    public static implicit operator ID32(int v) => new(v);

    public static bool operator ==(ID32 a, ID32 b) => a.value == b.value;
    public static bool operator !=(ID32 a, ID32 b) => a.value != b.value;
    public static bool operator <(ID32 a, ID32 b) => a.value < b.value;
    public static bool operator <=(ID32 a, ID32 b) => a.value <= b.value;
    public static bool operator >(ID32 a, ID32 b) => a.value > b.value;
    public static bool operator >=(ID32 a, ID32 b) => a.value >= b.value;

    public readonly bool Equals(ID32 other) => value == other.value;
    public override readonly bool Equals(object? other) => other is ID32 id && value == id.value;
    public readonly int CompareTo(ID32 other) => value.CompareTo(other.value);
    public override readonly int GetHashCode() => value;
    public override readonly string ToString() => $"ID32: {value:x}";
}

/// <summary>Counts ids up from 1, on any thread. Keep it in a static field and call it there: a copy counts on its own.</summary>
public struct ID32Generator
{
    public static ID32Generator Default;

    int _gen;

    public ID32 GenerateUUID() => Interlocked.Increment(ref _gen);
}
