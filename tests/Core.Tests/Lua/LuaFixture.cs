using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

/// <summary>A state with Lua's own libraries for one test, and the errors logged meanwhile.</summary>
public abstract class LuaFixture : IDisposable
{
    readonly List<string> _logged = [];
    protected NLuaState Lua = NLuaState.NewState();

    protected LuaFixture()
    {
        TestHost.Get();
        LogFile.logHook += Note;
        Lua.L_OpenLibs();
    }

    protected nint L => Lua;

    void Note(LogFile.EngineLogArgs entry)
    {
        if (entry.type is not (Engine.LogType.Error or Engine.LogType.Exception)) return;
        lock (_logged) _logged.Add(entry.message ?? "");
    }

    /// <summary>The entries since the last call.</summary>
    protected string[] TakeLog()
    {
        ULogFile.sharedInstance.Flush();
        lock (_logged)
        {
            string[] entries = [.. _logged.Select(entry => entry.Trim())];
            _logged.Clear();
            return entries;
        }
    }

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
        LogFile.logHook -= Note;
    }
}
