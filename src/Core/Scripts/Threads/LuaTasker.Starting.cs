using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTasker
{
    /// <summary>Pushes the compiled chunk. False: there is none, and the compiler's message is on the stack if it gave one.</summary>
    public delegate bool SourceLoaderFunc(LuaThread thread, string loaderArg);

    /// <summary>
    /// Runs the file and then its function "main", or the one named, on a thread of its own, until it first waits. The id that comes
    /// back is the thread's.
    /// </summary>
    public static ResultCode RunFile(string filePath, ref int threadId, string? entry = null, LuaThread? script = null, LuaThreadBank? bank = null,
        EnvType envType = EnvType.Default, Func<nint, object?, int>? preCall = null, object? userData = null,
        lua_CFunction? compileErrorCallback = null, lua_CFunction? runtimeErrorCallback = null) =>
        InternalRun(_LoadFromFile, filePath, entry, script, bank, envType, preCall, userData, compileErrorCallback, runtimeErrorCallback, ref threadId);

    /// <inheritdoc cref="RunFile"/>
    public static ResultCode RunString(string source, ref int threadId, string? entry = null, LuaThread? script = null, LuaThreadBank? bank = null,
        EnvType envType = EnvType.Default, Func<nint, object?, int>? preCall = null, object? userData = null,
        lua_CFunction? compileErrorCallback = null, lua_CFunction? runtimeErrorCallback = null) =>
        InternalRun(_LoadFromString, source, entry, script, bank, envType, preCall, userData, compileErrorCallback, runtimeErrorCallback, ref threadId);

    static ResultCode InternalRun(SourceLoaderFunc loader, string loaderArg, string? entry, LuaThread? script, LuaThreadBank? bank,
        EnvType envType, Func<nint, object?, int>? preCall, object? userData,
        lua_CFunction? compileErrorCallback, lua_CFunction? runtimeErrorCallback, ref int threadId)
    {
        if (_CurrentContext is not { mainThread: not 0 } ctx) return ResultCode.Failed;
        if (script != null && (script.handle == 0 || lua_status(script.handle) == LUA_YIELD)) return ResultCode.Failed;
        LuaThread? thread = script ?? LuaThread.CreateThread(ctx, threadId);
        if (thread == null) return ResultCode.Failed;
        if (script == null && bank == null) ctx.children.Add(thread);

        nint L = thread.handle;
        int top = lua_gettop(L);
        threadId = thread.threadId;
        thread.SetEnvType(envType);
        lua_pushcfunction(L, runtimeErrorCallback ?? LuaTinker.ReportRunTimeError);
        if (!loader(thread, loaderArg))
        {
            (compileErrorCallback ?? LuaTinker.ReportCompileError)(L);
            lua_settop(L, top);
            thread.Destroy();
            RemoveEnded(ctx, thread);
            return ResultCode.CompileError;
        }

        ResultCode result = RunChunk(thread, string.IsNullOrEmpty(entry) ? ENTRY_NAME : entry, top + 1, preCall, userData);
        if (thread.luaStateRef != LUA_NOREF) bank?.AddThread(thread);
        else RemoveEnded(ctx, thread);
        return result;
    }

    /// <summary>While threads are stepped their list stays as it is; the next step removes what has ended.</summary>
    static void RemoveEnded(LuaContext ctx, LuaThread thread)
    {
        if (ctx.currentThread == null) ctx.children.Remove(thread);
    }

    static ResultCode RunChunk(LuaThread thread, string entry, int handler, Func<nint, object?, int>? preCall, object? userData)
    {
        nint L = thread.handle, main = thread.ctx.mainThread;
        int environment = MakeEnvironment(L, thread.envType, 0);
        try
        {
            using (new LuaThread.AtWork(thread)) lua_pcall(L, 0, LUA_MULTRET, handler);
            if (thread.handle == 0 || lua_status(L) != LUA_OK || !PushEntry(L, entry, environment)) return ResultCode.OK;
            if (environment != LUA_NOREF)
            {
                lua_pushglobaltable(L);
                lua_pushstring(L, entry);
                lua_pushnil(L);
                lua_rawset(L, -3);   // raw: scripts can forbid new globals
                lua_pop(L, 1);
            }
            return thread.Resume(preCall?.Invoke(L, userData) ?? 0) is LUA_OK or LUA_YIELD ? ResultCode.OK : ResultCode.Failed;
        }
        catch (Exception e)
        {
            LuaTinker.LogError(e.ToString());
            thread.Destroy();
            return ResultCode.OK;
        }
        finally
        {
            luaL_unref(main, LUA_REGISTRYINDEX, environment);
        }
    }

    /// <summary>From the table that the chunk returned, or else from its environment. False: there is no such function.</summary>
    static bool PushEntry(nint L, string entry, int environment)
    {
        lua_checkstack(L, 4);
        if (!lua_istable(L, -1)) lua_rawgeti(L, LUA_REGISTRYINDEX, environment != LUA_NOREF ? environment : LUA_RIDX_GLOBALS);
        try
        {
            lua_getfield(L, -1, entry);
            return lua_isfunction(L, -1);
        }
        catch (LuaException)
        {
            return false;   // scripts can make it an error to read a global that is not there
        }
    }

    static readonly SourceLoaderFunc _LoadFromFile = static (thread, filePath) =>
    {
        if (!LoadFile(thread.handle, filePath, out ScriptFile file)) return false;
        thread.SetSourceFileName(file.InPackage ? file.Path : file.Name);
        return true;
    };

    static readonly SourceLoaderFunc _LoadFromString = static (thread, source) =>
    {
        if (luaL_loadstring(thread.handle, source) != LUA_OK) return false;
        thread.StoreSourceCode(source);
        return true;
    };

    static bool LoadFile(nint L, string filePath, out ScriptFile file)
    {
        if (ScriptFile.Load(L, filePath, null, out file) == LUA_OK) return true;
        LuaTinker.LogError("Load lua failed: {0}, {1}", file.Name ?? "", filePath);
        return false;
    }
}
