using System;
using System.Runtime.CompilerServices;
using Engine;

namespace Morvek.Base;

partial class Dataset
{
    /// <summary>An entry of a dataset: a pooled <see cref="SValue"/> with an id that tells one use from the next. Main thread only.</summary>
    public sealed class Value : IRefable, IDisposable, IEquatable<Value>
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

        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        internal T? Read<T>() =>
            SValue.IsInline<T>() && _value._type == (int)TypeID<T>.ID ? SysUnsafe.As<PODValue, T>(ref _value._val) : Reader<T>.invoke(this);

        internal void Write<T>(T? value)
        {
            if (SValue.IsInline<T>()) _value.Set(value);
            else Writer<T>.invoke(this, value);
        }

        /// <summary>Compares the tag, or asks whether the value can be read as a T.</summary>
        public bool IsTypeOf<T>(bool needCheckValue) => needCheckValue ? _value.IsTypeOf<T>() : (int)Type == (int)TypeID<T>.ID;

        // Reading with conversion, as SValue converts, with two differences: a float vector counts as its x here, and an enumeration as its integer.

        public bool GetBoolean() => Scalar.IsNotZero;
        public char GetChar() => Scalar.ToInteger<char>();
        public sbyte GetSByte() => Scalar.ToInteger<sbyte>();
        public byte GetByte() => Scalar.ToInteger<byte>();
        public short GetInt16() => Scalar.ToInteger<short>();
        public ushort GetUInt16() => Scalar.ToInteger<ushort>();
        public int GetInt32() => Scalar.ToInteger<int>();
        public uint GetUInt32() => Scalar.ToInteger<uint>();
        public long GetInt64() => Scalar.ToInteger<long>();
        public ulong GetUInt64() => Scalar.ToInteger<ulong>();
        public float GetSingle() => Scalar.ToSingle();
        public double GetDouble() => Scalar.ToDouble();
        public decimal GetDecimal() => Scalar.ToDecimal();

        Number Scalar => new(IsEnum ? UnderlyingKind : Type, in _value._val);

        SValue.DataType UnderlyingKind => GetEnumUnderlyingTypeCode() switch
        {
            TypeCode.SByte => SValue.DataType.SByte,
            TypeCode.Byte => SValue.DataType.Byte,
            TypeCode.Int16 => SValue.DataType.Int16,
            TypeCode.UInt16 => SValue.DataType.UInt16,
            TypeCode.Int32 => SValue.DataType.Int32,
            TypeCode.UInt32 => SValue.DataType.UInt32,
            TypeCode.Int64 => SValue.DataType.Int64,
            TypeCode.UInt64 => SValue.DataType.UInt64,
            _ => SValue.DataType.Null,
        };

        public Vector2 GetVector2() => _value.GetVector2();
        public Vector3 GetVector3() => _value.GetVector3();
        public Vector4 GetVector4() => _value.GetVector4();
        public Quaternion GetQuaternion() => _value.GetQuaternion();
        public Vector2Int GetVector2Int() => _value.GetVector2Int();
        public Vector3Int GetVector3Int() => _value.GetVector3Int();
        public Vector4Int GetVector4Int() => _value.GetVector4Int();
        public Color GetColor() => _value.GetColor();
        public Color32 GetColor32() => _value.GetColor32();
        public nint GetIntPtr() => _value.GetIntPtr();
        public nuint GetUIntPtr() => _value.GetUIntPtr();
        public Rect GetRect() => _value.GetRect();
        public RectInt GetRectInt() => _value.GetRectInt();

        public Value() { }
        public Value(bool v) => Set(v);
        public Value(char v) => Set(v);
        public Value(sbyte v) => Set(v);
        public Value(byte v) => Set(v);
        public Value(short v) => Set(v);
        public Value(ushort v) => Set(v);
        public Value(int v) => Set(v);
        public Value(uint v) => Set(v);
        public Value(in long v) => Set(v);
        public Value(in ulong v) => Set(v);
        public Value(in nint v) => Set(v);
        public Value(in nuint v) => Set(v);
        public Value(Color32 v) => Set(v);
        public Value(in Vector2Int v) => Set(v);
        public Value(in Vector3Int v) => Set(v);
        public Value(in Vector4Int v) => Set(v);
        public Value(float v) => Set(v);
        public Value(in Vector2 v) => Set(v);
        public Value(in Vector3 v) => Set(v);
        public Value(in Vector4 v) => Set(v);
        public Value(in Quaternion v) => Set(v);
        public Value(in Color v) => Set(v);
        public Value(in double v) => Set(v);
        public Value(in decimal v) => Set(v);
        public Value(string? v) => Set(v);
        public Value(Dataset? v) => Set(v);
        public Value(EngineObject? v) => Set(v);

        /// <summary>A string is stored as a text, any other object as an object, whatever its class is.</summary>
        public Value(object? v)
        {
            if (v is string text) Set(text);
            else _value.Set<object?>(v);
        }

        public void Set(bool v) => _value.Set(v);
        public void Set(char v) => _value.Set(v);
        public void Set(sbyte v) => _value.Set(v);
        public void Set(byte v) => _value.Set(v);
        public void Set(short v) => _value.Set(v);
        public void Set(ushort v) => _value.Set(v);
        public void Set(int v) => _value.Set(v);
        public void Set(uint v) => _value.Set(v);
        public void Set(in long v) => _value.Set(v);
        public void Set(in ulong v) => _value.Set(v);
        public void Set(in nint v) => _value.Set(v);
        public void Set(in nuint v) => _value.Set(v);
        public void Set(Color32 v) => _value.Set(v);
        public void Set(in Vector2Int v) => _value.Set(v);
        public void Set(in Vector3Int v) => _value.Set(v);
        public void Set(in Vector4Int v) => _value.Set(v);
        public void Set(float v) => _value.Set(v);
        public void Set(in Vector2 v) => _value.Set(v);
        public void Set(in Vector3 v) => _value.Set(v);
        public void Set(in Vector4 v) => _value.Set(v);
        public void Set(in Quaternion v) => _value.Set(v);
        public void Set(in Color v) => _value.Set(v);
        public void Set(in double v) => _value.Set(v);
        public void Set(in decimal v) => _value.Set(v);
        public void Set(Rect v) => _value.Set(v);
        public void Set(RectInt v) => _value.Set(v);
        public void Set(string? v) => _value.Set(v);
        public void Set(EngineObject? v) => _value.Set<EngineObject?>(v);
        public void Set(Dataset? v) => _value.Set<Dataset?>(v);

        /// <summary>The kind and the value.</summary>
        public override string ToString() => _value.Text(KindName, "null");

        public string ValueToString() => _value.Text(null, "null");

        /// <summary>The kind's own name, also where the enumeration would print a marker of the same number.</summary>
        string KindName => Type switch
        {
            SValue.DataType.Single => nameof(SValue.DataType.Single),
            SValue.DataType.Double => nameof(SValue.DataType.Double),
            _ => Type.ToString(),
        };

        /// <summary>Compares the contents; entries that are empty equal nothing.</summary>
        public bool Equals(Value? other) => other is not null && _value.Equals(other._value);
    }
}
