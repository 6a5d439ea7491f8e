using System;

namespace Morvek.Base;

partial class Dataset
{
    /// <summary>A view on one entry, which reads as empty once the entry went back to its pool. Owns nothing.</summary>
    public struct ValueView : IEquatable<ValueView>
    {
        public static readonly ValueView Null;

        internal HandleRef<Value> _ref;

        public static implicit operator ValueView(Value? entry) => new() { _ref = entry };
        public static implicit operator bool(ValueView view) => view._ref;

        public T? Get<T>() => _ref.refvalue is { } entry ? entry.Read<T>() : default;
        public SValue ToSValue() => _ref.refvalue?._value ?? default;

        /// <summary>Compares the contents, which must be there.</summary>
        public bool Equals(ValueView other) => _ref.refvalue is { } entry && entry.Equals(other._ref);
    }
}
