/*
 * Moves typed values in and out of dataset entries. Value.Read and Value.Write try a direct path
 * for types that SValue holds inline, and otherwise call the delegate that Reader<T> or Writer<T>
 * has cached for that T. The readers for bool, char and numbers come from the table in ReaderInit,
 * so they use the entry's converting getters.
 */
using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;

namespace Morvek.Base;

partial class Dataset
{
    partial class Value
    {
        /// <summary>
        /// The bits may be reinterpreted only when the stored tag is exactly T's. An int entry read
        /// as a float has another tag, so it goes through GetSingle and is converted.
        /// </summary>
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        internal T? Read<T>() =>
            SValue.IsInline<T>() && _value._type == (int)TypeID<T>.ID ? SysUnsafe.As<PODValue, T>(ref _value._val) : Reader<T>.invoke(this);

        internal void Write<T>(T? value)
        {
            if (SValue.IsInline<T>()) _value.Set(value);
            else Writer<T>.invoke(this, value);
        }
    }

    /// <summary>How entries are read as a T: as values are, but for numbers.</summary>
    public static class Reader<T>
    {
        public static readonly Func<Value, T?> invoke = ReaderInit.Find<T>()
            ?? (SValue.Reader<T>.special == null ? static entry => entry._value.Get<T>() : static entry => entry._value.Read<T>());
    }

    static class ReaderInit
    {
        static readonly Dictionary<System.Type, Delegate> s_readers = [];

        static ReaderInit()
        {
            Add(static entry => entry.GetBoolean());
            Add(static entry => entry.GetChar());
            Add(static entry => entry.GetSByte());
            Add(static entry => entry.GetByte());
            Add(static entry => entry.GetInt16());
            Add(static entry => entry.GetUInt16());
            Add(static entry => entry.GetInt32());
            Add(static entry => entry.GetUInt32());
            Add(static entry => entry.GetInt64());
            Add(static entry => entry.GetUInt64());
            Add(static entry => entry.GetSingle());
            Add(static entry => entry.GetDouble());
            Add(static entry => entry.GetDecimal());
        }

        static void Add<T>(Func<Value, T> reader) => s_readers.Add(typeof(T), reader);

        /// <summary>
        /// The cast holds because Add files each delegate under the typeof(T) of its own result
        /// type.
        /// </summary>
        public static Func<Value, T?>? Find<T>() => (Func<Value, T?>?)s_readers.GetValueOrDefault(typeof(T));
    }

    /// <summary>How a T gets into an entry: as into a value, but for the place of an array's length.</summary>
    public static class Writer<T>
    {
        public static readonly Action<Value, T?> invoke = SValue.Writer<T?>.special == null
            ? static (entry, value) => entry._value.Set(value)
            : static (entry, value) =>
            {
                // Write comes first, as MoveArrayCount works on the value just stored.
                entry._value.Write(value);
                entry._value.MoveArrayCount();
            };
    }
}
