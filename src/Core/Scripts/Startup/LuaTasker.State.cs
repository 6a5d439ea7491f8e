using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTasker
{
    /// <summary>Makes the Lua state of the current context, or of a new default one. False: it is there already.</summary>
    public static bool Initialize(LuaContext? ctx = null)
    {
        ULogFile.sharedInstance.Log("LuaTasker.Initialize, IntPtr size: {0}", nint.Size);
        if (ctx == null)
        {
            if (_DefaultContext != null) return false;
            _DefaultContext = new LuaContext();
            SetCurrent(_DefaultContext);
        }
        if (_CurrentContext is not { mainThread: 0 } current) return false;

        nint L = luaL_newstate();
        ULogFile.sharedInstance.Log("lua_State: 0x{0:x}", L);
        (current.name, current.mainThread, current.tinker) = ("<default>", L, new LuaTinker.Context());
        SetCurrent(current);
        IsTrustedChunk ??= SignedDigests.IsTrusted;
        lua_atpanic(L, LuaErrors.panic);
        OpenLibraries(L, current.tinker);
        LuaInitHook.DoInitialize(L);
        ObjectCache.MakeLuaRef(L, new LuaContext.EndOfState(current), out _, ObjectCache.__gc_disposable);
        LuaTinker.PrintLuaStackTop(L);
        lua_settop(L, 0);
        return true;
    }

    static void OpenLibraries(nint L, LuaTinker.Context tinker)
    {
        lua_pushboolean(L, true);
        lua_setglobal(L, "USE_NATIVE_LUA");
        ULogFile.sharedInstance.Log("LuaTasker.OpenLibs");
        luaL_openlibs(L);
        lua_register(L, "print", LuaGlobals.luaB_print);
        lua_register(L, "createtable", LuaGlobals.luaB_createtable);
        ScriptLoading.AddLoader(L, ScriptLoading.loader_Luac);
        // It comes before the search along the path, which would find the installed form of a script that an update has replaced.
        luaL_dostring(L, "table.insert(package.searchers, 2, table.remove(package.searchers))");
        tinker.Initialize(L);
        ULogFile.sharedInstance.Log("LuaThread.OpenLib");
        luaL_requiref(L, LIB_NAME, LuaThread.OpenLib, true);
        lua_pop(L, 1);
        LuaThread.RegisterGlobalApi(L);
    }

    /// <summary>Ends all scripts of the context and closes its state; null stands for the default one.</summary>
    public static void Uninitialize(LuaContext? ctx = null)
    {
        LuaInitHook.DoUninitialize(ctx?.mainThread ?? 0);
        MakeCurrent(ctx);
        if (ctx == null) _DefaultContext = null;
        LuaContext? ended = _CurrentContext;
        ended?.Dispose();
        // A script may have started all anew at its exit.
        if (_CurrentContext == ended) SetCurrent(null);
    }
}
