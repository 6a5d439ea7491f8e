using System;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

/// <summary>A state with Lua's own libraries for one test, and the errors logged meanwhile.</summary>
public abstract class LuaFixture : IDisposable
{
    readonly LogNotes _log = new();
    protected NLuaState Lua = NLuaState.NewState();

    protected LuaFixture() => Lua.L_OpenLibs();

    protected nint L => Lua;

    /// <summary>Those since the last call.</summary>
    protected string[] TakeErrors() => _log.TakeErrors();

    /// <summary>Leaves the results on the stack.</summary>
    protected void Run(string chunk)
    {
        if (luaL_dostring(L, chunk) != LUA_OK) Assert.Fail(lua_tostring(L, -1));
    }

    /// <summary>The one result as text.</summary>
    protected string Eval(string expression)
    {
        Run("return tostring(" + expression + ")");
        string text = lua_tostring(L, -1);
        lua_pop(L, 1);
        return text;
    }

    public virtual void Dispose()
    {
        Lua.Close();
        _log.Dispose();
    }
}
