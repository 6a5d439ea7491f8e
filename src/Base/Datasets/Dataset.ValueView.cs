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

        public T? Get<T>() => throw new NotImplementedException();
        public SValue ToSValue() => throw new NotImplementedException();
        public bool Equals(ValueView other) => throw new NotImplementedException();
    }
}
