using System;
using Engine;
using Morvek.Base;
using NativeLua;
using static NativeLua.LuaDLL;

namespace PlumeLua;

/// <summary>Calls the functions of one Lua module. The module table stays alive until this is disposed.</summary>
public sealed class PlumeScriptLite(nint L, int refs) : IDisposable
{
    public enum ExecutePhase { Default, Initialized, PostInitialized, EarlySetupFinished, PrepareAccessed, MainLaunched }

    static readonly lua_CFunction s_whenErr = Stub_WhenErr;

    /// <summary>
    /// How the game puts an action and an object on a Lua stack; the second form of <see cref="Action(string, EngineObject, Action)"/> needs both.
    /// </summary>
    public static Action<nint, Action>? fixPushAction_;
    public static Action<nint, EngineObject>? fixPushObj_;

    // Set and read by the game's code.
    public static ExecutePhase phase;
    public static Action<float>? useToTick_;
    public static Func<string, PlumeScriptLite?>? requireModule_;

    /// <summary>Tells whether the state is still open.</summary>
    readonly ObjectCache? _state = L != 0 ? ObjectCache.Get(L) : null;

    nint _env = L;
    int _refs = refs;

    bool HasModule => _refs > 0 && _state is { L: not 0 } && _env != 0;

    public bool selfCall { get; set; }

    public void Action(string name) => Call(name, 0, null, null);

    /// <summary>The function gets nil for an object that was destroyed.</summary>
    public void Action(string name, EngineObject go, Action todo) => Call(name, 2, go, todo);

    public void Dispose()
    {
        if (HasModule) luaL_unref(_env, LUA_REGISTRYINDEX, _refs);
        (_env, _refs) = (0, 0);
    }

    /// <summary>A function that the module lacks is no fault. An error goes to the log, with the place in the script.</summary>
    void Call(string name, int arguments, EngineObject? go, Action? todo)
    {
        if (!HasModule || string.IsNullOrEmpty(name)) return;
        nint L = _env;
        int top = lua_gettop(L);
        try
        {
            int handler = PushErrFunc(L);
            lua_rawgeti(L, LUA_REGISTRYINDEX, _refs);
            lua_getfield(L, -1, name);
            if (!lua_isfunction(L, -1)) return;
            if (arguments > 0)
            {
                if (go == null) lua_pushnil(L);
                else fixPushObj_!(L, go);
                if (todo == null) lua_pushnil(L);
                else fixPushAction_!(L, todo);
            }
            if (lua_pcall(L, arguments, 0, handler) != 0) ThrowErr(L, "", top);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogError(e.Message);
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    public static int PushErrFunc(nint L)
    {
        lua_pushcfunction(L, s_whenErr);
        return lua_gettop(L);
    }

    public static int Stub_WhenErr(nint L)
    {
        luaL_traceback(L, L, lua_tostring(L, -1), 2);
        return 1;
    }

    public static void ThrowErr(nint L, string? msg, int size)
    {
        string text = $"{msg}\n{lua_tostring(L, -1)}";
        lua_settop(L, size);
        throw new InvalidOperationException(text);
    }
}
