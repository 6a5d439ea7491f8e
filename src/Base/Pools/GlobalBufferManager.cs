using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>Short-lived allocations that hot code need not make, and the register of the leased collections.</summary>
public static partial class GlobalBufferManager
{
    internal static readonly List<Func<(Type type, int bytes)>> _getInfoFuncs = [];
    internal static readonly List<Action> _clearFuncs = [];

    static readonly object s_registryLock = new();

    /// <summary>Enters a closed collection type, once, when it is first used; any thread may be the first.</summary>
    internal static void Register(Action clear, Func<(Type type, int bytes)> getInfo)
    {
        lock (s_registryLock)
        {
            _clearFuncs.Add(clear);
            _getInfoFuncs.Add(getInfo);
        }
    }

    /// <summary>Bytes that one element takes in its collection; 0 for values that hold references.</summary>
    internal static int SizeOfElement<T>() => typeof(T).IsValueType ? TypeID<T>.Size : IntPtr.Size;

    /// <summary>Drops the spares of every leased collection type.</summary>
    public static void Clear()
    {
        lock (s_registryLock)
        {
            foreach (Action clear in _clearFuncs) clear();
        }
    }

    /// <summary>Bytes held by the spares of all leased collection types.</summary>
    public static int GetTotalMemoryUsed()
    {
        lock (s_registryLock)
        {
            int bytes = 0;
            foreach (Func<(Type type, int bytes)> getInfo in _getInfoFuncs) bytes += getInfo().bytes;
            return bytes;
        }
    }

    /// <summary>Fills the list with the element type of each leased collection type.</summary>
    public static int GetAllTypes(List<Type>? types)
    {
        if (types == null) return 0;
        types.Clear();
        lock (s_registryLock)
        {
            foreach (Func<(Type type, int bytes)> getInfo in _getInfoFuncs) types.Add(getInfo().type);
        }
        return types.Count;
    }
}
