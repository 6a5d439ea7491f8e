using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Morvek.Base;

partial class Dataset
{
    /// <summary>An entry of a dataset: a pooled <see cref="SValue"/> with an id that tells one use from the next. Main thread only.</summary>
    public sealed partial class Value : IRefable, IDisposable, IEquatable<Value>
    {
        static ID64Generator s_instIdGen;

        internal SValue _value;
        ID64 _instId = -1;

        public SValue.DataType Type => _value.Type;
        public bool HasValue => _value.HasValue;
        public bool IsEnum => new TypeID((int)Type).IsEnum;
        public TypeCode GetEnumUnderlyingTypeCode() => new TypeID((int)Type).GetEnumUnderlyingTypeCode();

        static Value()
        {
            SimplePool<Value>.CreateInstance = static () => new Value { _instId = GenId() };
            SimplePool<Value>.CtorFunc = static entry =>
            {
                if (entry._instId < 1) entry._instId = GenId();
            };
            SimplePool<Value>.DtorCheckFunc = static entry => entry._instId > 0;
            SimplePool<Value>.DtorFunc = static entry => entry.Retire();
            SimplePool<Value>.ReleaseFunc = static entry => entry.Retire();
            SimplePool<LinkedListNode<Value?>>.CreateInstance = static () => new LinkedListNode<Value?>(null);
            SimplePool<LinkedListNode<Value?>>.DtorFunc = static node => node.List?.Remove(node);
        }

        /// <summary>An empty entry, for the caller to dispose or to hand to a dataset.</summary>
        public static Value FromPool() => SimplePool<Value>.sharedInstance.Allocate();

        /// <summary>Runs the static initialiser, which tells the pool how to make entries.</summary>
        public static void Ensure() => RuntimeHelpers.RunClassConstructor(typeof(Value).TypeHandle);

        /// <summary>Back to the pool; an entry that was made with a constructor is emptied and stays usable.</summary>
        public void Dispose()
        {
            Value? self = this;
            if (_instId > 0) SimplePool<Value>.sharedInstance.Free(ref self);
            else if (_instId < 0) Reset();
        }

        void Retire()
        {
            // First: a dataset that this entry holds may hold the entry, and would give it back once more.
            _instId = ID64.Zero;
            Reset();
        }

        public ID64 GetRefID() => _instId;
        public static ID64 GenId() => s_instIdGen.GenerateUUID();

        /// <summary>Both entries then refer to the same object, a nested dataset included.</summary>
        public void CopyFrom(Value? other)
        {
            if (other is not null) _value = other._value;
        }

        public void CopyFrom(ref SValue v) => _value = v;
        public void CopyTo(ref SValue v) => v = _value;

        /// <summary>Empties the entry, and a dataset that it holds: the dataset itself stays with its owner.</summary>
        public void Reset() => _value.Reset();

        /// <summary>Hands the nested dataset over as it is; the caller owns it from now on.</summary>
        public Dataset? MoveoutDataset()
        {
            if (Type != SValue.DataType.Dataset) return null;
            Dataset? held = Get<Dataset>();
            _value = default;
            return held;
        }

        public T? Get<T>() => _value.Get<T>();
        public void Set<T>(T val) => _value.Set<T>(val);
        public HandleRef<T> GetRef<T>() where T : class, IRefable => _value.GetRef<T>();
        public void Set<T>(HandleRef<T> v) where T : class, IRefable => _value.Set(v);

        /// <summary>Compares the tag, or asks whether the value can be read as a T.</summary>
        public bool IsTypeOf<T>(bool needCheckValue) => needCheckValue ? _value.IsTypeOf<T>() : (int)Type == (int)TypeID<T>.ID;
    }
}
