using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>Short-lived allocations that hot code need not make.</summary>
public static partial class GlobalBufferManager
{
    internal static readonly List<Func<(Type type, int bytes)>> _getInfoFuncs = [];
    internal static readonly List<Action> _clearFuncs = [];

    /// <summary>Enters a closed collection type once, when it is first used.</summary>
    internal static void Register(Action clear, Func<(Type type, int bytes)> getInfo)
    {
        lock (_clearFuncs)
        {
            _clearFuncs.Add(clear);
            _getInfoFuncs.Add(getInfo);
        }
    }
}
