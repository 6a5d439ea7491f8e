using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

public sealed partial class DataTable
{
    /// <summary>How a T gets into an entry: types that are not known become user data.</summary>
    public static class Writer<T>
    {
        public static Action<Value, T?> invoke { get; } = WriterInit.Find<T>() ?? (static (entry, value) => entry.SetUserData(value));
    }

    static class WriterInit
    {
        static readonly Dictionary<Type, Delegate> s_writers = [];

        static WriterInit()
        {
            Add<bool>(static (entry, value) => entry.Set(value));
            Add<char>(static (entry, value) => entry.Set((int)value));
            Add<byte>(static (entry, value) => entry.Set((int)value));
            Add<sbyte>(static (entry, value) => entry.Set((int)value));
            Add<short>(static (entry, value) => entry.Set((int)value));
            Add<ushort>(static (entry, value) => entry.Set((int)value));
            Add<int>(static (entry, value) => entry.Set(value));
            Add<uint>(static (entry, value) => entry.Set(unchecked((int)value)));
            Add<long>(static (entry, value) => entry.Set(value));
            Add<ulong>(static (entry, value) => entry.Set(unchecked((long)value)));
            Add<string?>(static (entry, value) => entry.Set(value));
            Add<float>(static (entry, value) => entry.Set((double)value));
            Add<double>(static (entry, value) => entry.Set(value));
            Add<DataTable?>(static (entry, value) => entry.Set(value));
            Add<object?>(static (entry, value) => entry.SetUserData(value));
            Add<Vector2>(static (entry, value) => entry.Set(value));
        }

        static void Add<T>(Action<Value, T> writer) => s_writers.Add(typeof(T), writer);

        public static Action<Value, T?>? Find<T>() => (Action<Value, T?>?)s_writers.GetValueOrDefault(typeof(T));
    }
}
