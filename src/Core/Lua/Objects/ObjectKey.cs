using System;
using System.Runtime.CompilerServices;

namespace NativeLua;

/// <summary>Compares objects by identity, whatever their classes hold for equal.</summary>
readonly struct ObjectKey(object o) : IEquatable<ObjectKey>
{
    readonly object _object = o;

    public override int GetHashCode() => RuntimeHelpers.GetHashCode(_object);
    public bool Equals(ObjectKey other) => ReferenceEquals(_object, other._object);
    public override bool Equals(object? obj) => obj is ObjectKey other && Equals(other);
}
