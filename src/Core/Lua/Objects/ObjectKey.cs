using System;
using System.Runtime.CompilerServices;

namespace NativeLua;

/// <summary>
/// An object is itself, whatever its class holds for equal; boxed values are the same when they are equal. The hash is that of the
/// first sight: a script can change the fields of a boxed value later.
/// </summary>
readonly struct ObjectKey(object o, int hash) : IEquatable<ObjectKey>
{
    readonly object _object = o;

    internal ObjectKey(object o) : this(o, o is ValueType ? o.GetHashCode() : RuntimeHelpers.GetHashCode(o)) { }

    public override int GetHashCode() => hash;

    public bool Equals(ObjectKey other) =>
        ReferenceEquals(_object, other._object) || _object is ValueType && _object.Equals(other._object);

    public override bool Equals(object? obj) => obj is ObjectKey other && Equals(other);
}
