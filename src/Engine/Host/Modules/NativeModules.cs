using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Finds native functions by the names of their library and of their own. Any thread.</summary>
public static class NativeModules
{
    static readonly ConcurrentDictionary<string, IReadOnlyDictionary<string, nint>> s_tables = new();
    static readonly ConcurrentDictionary<string, nint> s_libraries = new();

    /// <summary>Functions that stand in for a library; a real one of that name goes before them.</summary>
    public static void Register(string module, IReadOnlyDictionary<string, nint> functions) => s_tables[module] = functions;

    /// <exception cref="DllNotFoundException">There is neither a library nor a table of that name. It may be there at the next call.</exception>
    /// <exception cref="EntryPointNotFoundException">The library lacks the function.</exception>
    public static nint Find(string module, string function)
    {
        if (TryOpen(module, out nint library))
        {
            if (NativeLibrary.TryGetExport(library, function, out nint address)) return address;
        }
        else if (!s_tables.TryGetValue(module, out var functions))
        {
            throw new DllNotFoundException($"There is no native library '{module}'.");
        }
        else if (functions.TryGetValue(function, out nint address))
        {
            return address;
        }
        throw new EntryPointNotFoundException($"The native library '{module}' has no function '{function}'.");
    }

    /// <summary>A registered table answers the question once and for all: to search the disk for every function would take long.</summary>
    static bool TryOpen(string module, out nint library)
    {
        if (s_libraries.TryGetValue(module, out library)) return library != 0;
        bool found = NativeLibrary.TryLoad(module, typeof(NativeModules).Assembly, null, out library);
        if (found || s_tables.ContainsKey(module)) s_libraries[module] = library;
        return found;
    }
}
