using System;
using System.Collections.Generic;
using NativeLua;
using static NativeLua.LuaDLL;

namespace Morvek.Core;

partial class LuaBehaviour
{
    static readonly lua_CFunction s_reportFailure = static L =>
    {
        s_hasFailed = true;
        return LuaTinker.ReportRunTimeError(L);
    };

    static readonly LuaTasker.RawSourceLoaderFunc s_load = static (L, path) => SourceCache.Get(L).RawLoadFromFile(path, false);

    static bool s_hasFailed;

    /// <summary>By <see cref="FunctionIndex"/>; null until the script is loaded, and again when its Lua state has been closed.</summary>
    LuaFunctor?[]? m_functions;
    Dictionary<string, LuaFunctor>? m_methods;

    /// <summary>Keeps the script's variables also when none of its functions uses them by name.</summary>
    LuaTable? m_environment;
    int m_instanceId;

    /// <summary>Runs the script anew, with new variables. One that fails is reported, and the component then does nothing.</summary>
    public void Reload()
    {
        GC(false);
        LuaErrors.Forget(this);
        nint L = LuaTasker.GetLuaMainThread();
        if (!m_awaked || L == 0) return;
        m_functions ??= new LuaFunctor?[(int)FunctionIndex._Count];
        if (m_sourcePath == "") return;

        int top = lua_gettop(L);
        lua_checkstack(L, 8);
        try
        {
            int environment = PushEnv(L), id = m_instanceId;
            m_environment = new LuaTable(L, environment, false);
            LuaTasker.ResultCode result = LuaTasker.RunFileOnMainThreadEx(m_sourcePath, s_load, EnvType.Default, environment, null, s_reportFailure);
            bool hasFailed = s_hasFailed || result != LuaTasker.ResultCode.OK;
            s_hasFailed = false;
            if (id != m_instanceId) return;   // the script has closed its own component
            if (hasFailed) GC(false);
            else CollectFunctions(L, environment);
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    int PushEnv(nint L)
    {
        lua_newtable(L);
        int environment = lua_gettop(L), id = m_instanceId = GenInstId();
        ObjectCache.AddGCCallback(L, environment, _ => { if (id == m_instanceId) GC(true); }, false);

        LuaTinker.PushObject(L, this);
        lua_pushvalue(L, -1);
        lua_rawseti(L, environment, 0);
        lua_setfield(L, environment, "this");
        LuaTinker.PushObject(L, transform);
        lua_setfield(L, environment, "transform");
        LuaTinker.PushObject(L, gameObject);
        lua_setfield(L, environment, "gameObject");
        foreach (luaL_Reg function in s_library)
        {
            LuaTinker.PushObject(L, this);
            lua_pushcclosure(L, function.func!, 1);
            lua_setfield(L, environment, function.name!);
        }
        return environment;
    }

    void CollectFunctions(nint L, int environment)
    {
        lua_pushnil(L);
        while (lua_next(L, environment))
        {
            if (lua_type(L, -2) == LUA_TSTRING && lua_isfunction(L, -1))
            {
                string name = lua_tostring(L, -2);
                var function = new LuaFunctor(L, -1, true, null);
                (m_methods ??= [])[name] = function;
                int index = Array.IndexOf(FunctionIndexNames, name);
                if (index is >= 0 and < (int)FunctionIndex._Count) m_functions![index] = function;
            }
            lua_pop(L, 1);
        }
    }

    /// <summary>Gives up the script until it is reloaded.</summary>
    public void Close() => GC(false);

    /// <param name="fromLua">The Lua state is being closed. The script is loaded again when there is a new one.</param>
    public void GC(bool fromLua)
    {
        m_instanceId = 0;
        m_coros.Clear(fromLua);
        if (fromLua) m_functions = null;
        else if (m_functions != null) Array.Clear(m_functions);
        if (m_methods != null)
        {
            foreach (LuaFunctor function in m_methods.Values) function.Dispose();
        }
        m_methods = null;
        m_environment?.Dispose();
        m_environment = null;
    }
}
