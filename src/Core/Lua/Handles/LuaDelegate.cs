using System;
using Morvek.Base;
using NativeLua;

namespace Morvek.Core;

/// <summary>A callback that was given to an event, with the Lua function that it calls.</summary>
public sealed class LuaDelegate<T>(LuaFunctor? f, T? a) : IDisposable where T : Delegate
{
    public T? csFunc = a;
    public LuaFunctor? luaFunc = f;

    ~LuaDelegate()
    {
        if (luaFunc is { } functor && MainDispatcher.Exists) MainDispatcher.Queue(functor.Dispose);
    }

    public void Dispose()
    {
        luaFunc?.Dispose();
        (csFunc, luaFunc) = (null, null);
        GC.SuppressFinalize(this);
    }
}
