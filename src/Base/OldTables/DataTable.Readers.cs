/*
 * Turns a stored entry into the T that the caller asks for. Reader<T> looks up its delegate once
 * per T and keeps it, from a dictionary that ReaderInit fills in its static constructor. The key
 * is the exact type, so a T without a reader is taken from the entry's user data.
 */
using System;
using System.Collections.Generic;

namespace Morvek.Base;

public sealed partial class DataTable
{
    /// <summary>How an entry is read as a T: types that are not known come from its user data.</summary>
    public static class Reader<T>
    {
        /// <summary>
        /// User data of another type makes the cast throw; null gives default.
        /// </summary>
        public static Func<Value, T?> invoke { get; } = ReaderInit.Find<T>() ?? (static entry => entry.ToUserData() is { } data ? (T)data : default);
    }

    static class ReaderInit
    {
        static readonly Dictionary<Type, Delegate> s_readers = [];

        static ReaderInit()
        {
            Add(static entry => entry.ToBoolean());
            Add(static entry => unchecked((char)entry.ToInteger()));
            // Narrowing keeps the low bits: an entry holding 300 reads as the byte 44.
            Add(static entry => unchecked((byte)entry.ToInteger()));
            Add(static entry => unchecked((sbyte)entry.ToInteger()));
            Add(static entry => unchecked((short)entry.ToInteger()));
            Add(static entry => unchecked((ushort)entry.ToInteger()));
            Add(static entry => entry.ToInteger());
            Add(static entry => unchecked((uint)entry.ToInteger()));
            Add(static entry => entry.ToInt64());
            Add(static entry => unchecked((ulong)entry.ToInt64()));
            Add(static entry => entry.ToString());
            Add(static entry => (float)entry.ToNumber());
            Add(static entry => entry.ToNumber());
            Add(static entry => entry.ToTable());
            // Asking for object gives null for an entry that holds a number: it is not boxed.
            Add(static entry => entry.ToUserData());
            Add(static entry => entry.ToVector2());
        }

        /// <summary>
        /// The lambda's return type becomes the key, and a second reader for the same type would
        /// throw.
        /// </summary>
        static void Add<T>(Func<Value, T> reader) => s_readers.Add(typeof(T), reader);

        public static Func<Value, T?>? Find<T>() => (Func<Value, T?>?)s_readers.GetValueOrDefault(typeof(T));
    }
}
