/*
 * Runs bound methods and constructors when Lua calls them. Each entry point takes its BoundMethod
 * from the closure's first upvalue and passes it to Invoke, which logs failures and restores the
 * stack.
 */
using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

// The functions behind all methods and constructors. Which one is called stands in the closure.
partial class LuaTinker
{
    /// <summary>
    /// A bound method that is no constructor becomes null, so Invoke logs it and returns nothing.
    /// </summary>
    static int InvokeConstructor(nint L) => Invoke(L, Bound(L) is { IsConstructor: true } constructor ? constructor : null, null, nameof(InvokeConstructor));

    static int InvokeStaticMethod(nint L) => Invoke(L, Bound(L), null, nameof(InvokeStaticMethod));

    static int InvokeInstanceMethod(nint L)
    {
        BoundMethod? method = Bound(L);
        object? target = lua_toobject(L, 1);
        // An object whose Equals(null) is true counts as missing too.
        if (target != null && !target.Equals(null)) return Invoke(L, method, target, nameof(InvokeInstanceMethod));
        lua_pushnil(L);
        // A void method returns 0 here, so the pushed nil does not reach the script.
        return method?.Results ?? 1;
    }

    static BoundMethod? Bound(nint L) => lua_toobject(L, lua_upvalueindex(1)) as BoundMethod;

    static int Invoke(nint L, BoundMethod? method, object? target, string operation)
    {
        if (method == null)
        {
            LogError("{0}: ??", operation);
            return 0;
        }
        int top = lua_gettop(L);
        try
        {
            method.Invoke(L, target);
            return method.Results;
        }
        catch (Exception e) when (e is not LuaException)
        {
            LogError(e.ToString());
            LogError("{0}: {1}", operation, method.Name);
            lua_settop(L, top);
            return 0;
        }
    }
}
