/*
 * Picks one reading delegate for each type T, for turning a dataset entry into a T. A lookup by
 * typeof(T) finds the entry's own getters for bool, char and the numeric types. Any other T falls
 * back to the SValue inside the entry.
 */
using System;
using System.Collections.Generic;

namespace Morvek.Base;

partial class Dataset
{
    /// <summary>Reads an entry as a T: as <see cref="SValue"/> does, but with the entry's own conversions between numbers.</summary>
    public static class Reader<T>
    {
        /// <summary>
        /// Settled once per T, on first use. The fallback takes SValue's Read where it has a
        /// special reader for T, and its Get otherwise.
        /// </summary>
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
        /// Only exact types match: int finds GetInt32, but int? finds null and takes the fallback.
        /// </summary>
        public static Func<Value, T?>? Find<T>() => (Func<Value, T?>?)s_readers.GetValueOrDefault(typeof(T));
    }
}
