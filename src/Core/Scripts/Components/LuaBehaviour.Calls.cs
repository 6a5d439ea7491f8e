/*
 * Calls functions of the component's Lua script by index or by name. A Call goes through Find,
 * which has IsLoaded load the script if needed and then looks in m_functions or m_methods; null
 * skips the call. GetMethod and GetMethods load nothing.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using NativeLua;

namespace Morvek.Core;

// Functions that the script does not have are not called.
partial class LuaBehaviour
{
    public readonly record struct FuncInfo(string Key, LuaFunctor Value) : IComparable<FuncInfo>
    {
        public int CompareTo(FuncInfo other) => string.Compare(Key, other.Key, StringComparison.CurrentCulture);
    }

    public void Call(FunctionIndex index) => Find(index)?.Invoke();
    public void Call<T>(FunctionIndex index, T arg) => Find(index)?.Invoke(arg);
    public void Call<T1, T2>(FunctionIndex index, T1 a, T2 b) => Find(index)?.Invoke(a, b);
    public void Call<T1, T2, T3>(FunctionIndex index, T1 a, T2 b, T3 c) => Find(index)?.Invoke(a, b, c);

    public void Call(string name) => Find(name)?.Invoke();
    public void Call<T>(string name, T arg) => Find(name)?.Invoke(arg);
    public void Call<T1, T2>(string name, T1 a, T2 b) => Find(name)?.Invoke(a, b);
    public void Call<T1, T2, T3>(string name, T1 a, T2 b, T3 c) => Find(name)?.Invoke(a, b, c);

    public LuaFunctor? GetMethod(string name) => m_methods?.GetValueOrDefault(name);

    /// <summary>In the order of their names; null without a script.</summary>
    public FuncInfo[]? GetMethods() =>
        m_methods?.Where(method => method.Value).Select(method => new FuncInfo(method.Key, method.Value)).Order().ToArray();

    /// <summary>
    /// The uint cast lets one comparison reject both ends: -1 becomes 4294967295 and gives null.
    /// </summary>
    LuaFunctor? Find(FunctionIndex index) =>
        IsLoaded() && (uint)index < (uint)FunctionIndex._Count ? m_functions![(int)index] : null;

    LuaFunctor? Find(string name) => IsLoaded() ? GetMethod(name) : null;

    /// <summary>Loads the script at the first call.</summary>
    bool IsLoaded()
    {
        // Reload leaves m_functions null before the component is awake or without a Lua state, so
        // the next call tries again. After a failed script the array exists but is empty, so calls
        // do not rerun it.
        if (m_functions == null) Reload();
        return m_functions != null;
    }
}
