using System;
using System.Collections.Generic;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// Runs scripts as threads of one Lua state, each until it waits or ends, stepped once per frame by <see cref="Run"/>. Main thread only.
/// </summary>
public static partial class LuaTasker
{
    public const string
        LIB_NAME = "LuaThread",
        ENTRY_NAME = "main",
        API_ATEXIT = "atexit",
        API_YIELD = "yield",
        API_SLEEP = "sleep",
        API_EXIT = "exit",
        ATEXIT_CALL_LIST_NAME = "__atexit_call_list__";

    static LuaContext? s_defaultContext, s_currentContext;

    static readonly RawSourceLoaderFunc s_rawLoadFromFile = static (L, filePath) => LoadFile(L, filePath, out _);
    static readonly RawSourceLoaderFunc s_rawLoadFromString = static (L, source) => luaL_loadstring(L, source) == LUA_OK;

    static readonly lua_CFunction s_refuseWrite = static L =>
    {
        LuaTinker.LogError("EnvMetaSet_Disable: {0}[\"{1}\"] = {2}",
            luaL_tolstring(L, 1, out _), luaL_tolstring(L, 2, out _), luaL_tolstring(L, 3, out _));
        return 0;
    };

    static readonly SourceLoaderFunc s_loadFromFile = static (thread, filePath) =>
    {
        if (!LoadFile(thread.handle, filePath, out ScriptFile file)) return false;
        thread.SetSourceFileName(file.InPackage ? file.Path : file.Name);
        return true;
    };

    static readonly SourceLoaderFunc s_loadFromString = static (thread, source) =>
    {
        if (luaL_loadstring(thread.handle, source) != LUA_OK) return false;
        thread.StoreSourceCode(source);
        return true;
    };

    public enum ResultCode { OK, CompileError, Failed }

    public static bool hasInitialized => s_currentContext is { mainThread: not 0 };

    public static LuaContext? GetContext() => s_currentContext;
    public static LuaTinker.Context? GetTinkerContext() => s_currentContext?.tinker;
    public static nint GetLuaMainThread() => s_currentContext?.mainThread ?? 0;
    public static LuaThread? GetCurrentRunningScript() => s_currentContext?.currentThread;
    public static bool IsWorking() => s_currentContext is { } ctx && (ctx.children.Count > 0 || ctx.postRunInfo.Count > 0);

    /// <summary>False: it was current already. Null stands for the context made at start-up.</summary>
    public static bool MakeCurrent(LuaContext? ctx)
    {
        if (ctx == s_currentContext && ctx != null) return false;
        SetCurrent(ctx ?? s_defaultContext);
        return true;
    }

    static void SetCurrent(LuaContext? ctx)
    {
        s_currentContext = ctx;
        LuaTinker.CurrentContext = ctx?.tinker;
    }

    /// <summary>Makes the Lua state of the current context, or of a new default one. False: it is there already.</summary>
    public static bool Initialize(LuaContext? ctx = null)
    {
        ULogFile.Shared.instance.Log("LuaTasker.Initialize, IntPtr size: {0}", nint.Size);
        if (ctx == null)
        {
            if (s_defaultContext != null) return false;
            s_defaultContext = new LuaContext();
            SetCurrent(s_defaultContext);
        }
        if (s_currentContext is not { mainThread: 0 } current) return false;

        nint L = luaL_newstate();
        ULogFile.Shared.instance.Log("lua_State: 0x{0:x}", L);
        (current.name, current.mainThread, current.tinker) = ("<default>", L, new LuaTinker.Context());
        SetCurrent(current);
        IsTrustedChunk ??= SignedDigests.IsTrusted;
        lua_atpanic(L, LuaErrors.panic);
        OpenLibraries(L, current.tinker);
        LuaInitHook.DoInitialize(L);
        ObjectCache.MakeLuaRef(L, new LuaContext.EndOfState(current), out _, ObjectCache.__gc_disposable);
        LuaDiagnostics.PrintLuaStackTop(L);
        lua_settop(L, 0);
        return true;
    }

    static void OpenLibraries(nint L, LuaTinker.Context tinker)
    {
        lua_pushboolean(L, true);
        lua_setglobal(L, "USE_NATIVE_LUA");
        ULogFile.Shared.instance.Log("LuaTasker.OpenLibs");
        luaL_openlibs(L);
        lua_register(L, "print", LuaGlobals.luaB_print);
        lua_register(L, "createtable", LuaGlobals.luaB_createtable);
        ScriptLoading.AddLoader(L, ScriptLoading.loader_Luac);
        // It comes before the search along the path, which would find the installed form of a script that an update has replaced.
        luaL_dostring(L, "table.insert(package.searchers, 2, table.remove(package.searchers))");
        tinker.Initialize(L);
        ULogFile.Shared.instance.Log("LuaThread.OpenLib");
        luaL_requiref(L, LIB_NAME, LuaThreadLibrary.Open, true);
        lua_pop(L, 1);
        LuaThreadLibrary.RegisterGlobals(L);
    }

    /// <summary>Ends all scripts of the context and closes its state; null stands for the default one.</summary>
    public static void Uninitialize(LuaContext? ctx = null)
    {
        LuaInitHook.DoUninitialize(ctx?.mainThread ?? 0);
        MakeCurrent(ctx);
        if (ctx == null) s_defaultContext = null;
        LuaContext? ended = s_currentContext;
        ended?.Dispose();
        // A script may have started all anew at its exit.
        if (s_currentContext == ended) SetCurrent(null);
    }

    /// <summary>Makes the function a global of all scripts. The delegate must be one that is made once.</summary>
    public static void RegisterHostFunction(string methodName, lua_CFunction function)
    {
        if (GetLuaMainThread() is var L and not 0) lua_register(L, methodName, function);
    }

    /// <summary>
    /// The step of a frame that lasted so many milliseconds: counts waits down, resumes the threads whose wait is over and then
    /// starts the scripts that were asked for meanwhile.
    /// </summary>
    public static ResultCode Run(int timeMS)
    {
        if (s_currentContext is not { mainThread: not 0 } ctx) return ResultCode.OK;
        ctx.Tidy();
        bool ended = false;
        for (int i = 0, count = ctx.children.Count; i < count && i < ctx.children.Count; i++)
        {
            LuaThread thread = ctx.children[i];
            thread.Internal_Run(timeMS);
            ended |= thread.luaStateRef == LUA_NOREF;
        }
        if (ended) ctx.children.RemoveAll(static thread => thread.luaStateRef == LUA_NOREF);

        // What these scripts ask for in turn waits for the next frame.
        int queued = ctx.postRunInfo.Count;
        for (int i = 0; i < queued && i < ctx.postRunInfo.Count; i++) Start(ctx.postRunInfo[i]);
        if (queued > 0 && queued <= ctx.postRunInfo.Count) ctx.postRunInfo.RemoveRange(0, queued);
        return ResultCode.OK;
    }

    static void Start(PostRunInfo info)
    {
        int threadId = info.threadId;
        if (info.fileName != "") RunFile(info.fileName, ref threadId, bank: info.bank, envType: info.envType);
        else if (info.sourceCode != "") RunString(info.sourceCode, ref threadId, bank: info.bank, envType: info.envType);
    }

    public static LuaThread? GetThread(int threadId, LuaThreadBank? bank = null) =>
        bank != null ? bank.Find(threadId) : s_currentContext?.children.Find(thread => thread.threadId == threadId);

    public static LuaThread? FindWithSourceName(LuaThreadBank? bank, string sourceName) =>
        bank?.scripts?.Find(thread => thread.handle != 0 && string.Equals(thread.GetSourceFileName(), sourceName, StringComparison.Ordinal));

    /// <summary>The files that the bank's live threads run; null when there is none.</summary>
    public static Dictionary<LuaThread, string>? EnumerateSource(LuaThreadBank? bank)
    {
        Dictionary<LuaThread, string>? sources = null;
        foreach (LuaThread thread in bank?.scripts ?? [])
        {
            if (thread.handle == 0 || thread.wantExit || thread.GetSourceFileName() == "") continue;
            (sources ??= [])[thread] = thread.GetSourceFileName();
        }
        return sources;
    }

    // Scripts with a thread of their own.

    /// <summary>Pushes the compiled chunk. False: there is none, and the compiler's message is on the stack if it gave one.</summary>
    public delegate bool SourceLoaderFunc(LuaThread thread, string loaderArg);

    /// <summary>
    /// Runs the file and then its function "main", or the one named, on a thread of its own, until it first waits. The id that comes
    /// back is the thread's.
    /// </summary>
    public static ResultCode RunFile(string filePath, ref int threadId, string? entry = null, LuaThread? script = null, LuaThreadBank? bank = null,
        EnvType envType = EnvType.Default, Func<nint, object?, int>? preCall = null, object? userData = null,
        lua_CFunction? compileErrorCallback = null, lua_CFunction? runtimeErrorCallback = null) =>
        InternalRun(s_loadFromFile, filePath, entry, script, bank, envType, preCall, userData, compileErrorCallback, runtimeErrorCallback, ref threadId);

    /// <inheritdoc cref="RunFile"/>
    public static ResultCode RunString(string source, ref int threadId, string? entry = null, LuaThread? script = null, LuaThreadBank? bank = null,
        EnvType envType = EnvType.Default, Func<nint, object?, int>? preCall = null, object? userData = null,
        lua_CFunction? compileErrorCallback = null, lua_CFunction? runtimeErrorCallback = null) =>
        InternalRun(s_loadFromString, source, entry, script, bank, envType, preCall, userData, compileErrorCallback, runtimeErrorCallback, ref threadId);

    static ResultCode InternalRun(SourceLoaderFunc loader, string loaderArg, string? entry, LuaThread? script, LuaThreadBank? bank,
        EnvType envType, Func<nint, object?, int>? preCall, object? userData,
        lua_CFunction? compileErrorCallback, lua_CFunction? runtimeErrorCallback, ref int threadId)
    {
        if (s_currentContext is not { mainThread: not 0 } ctx) return ResultCode.Failed;
        if (script != null && (script.handle == 0 || lua_status(script.handle) == LUA_YIELD)) return ResultCode.Failed;
        LuaThread? thread = script ?? LuaThread.CreateThread(ctx, threadId);
        if (thread == null) return ResultCode.Failed;
        if (script == null && bank == null) ctx.children.Add(thread);

        nint L = thread.handle;
        int top = lua_gettop(L);
        threadId = thread.threadId;
        thread.SetEnvType(envType);
        lua_pushcfunction(L, runtimeErrorCallback ?? LuaErrors.ReportRunTimeError);
        if (!loader(thread, loaderArg))
        {
            (compileErrorCallback ?? LuaErrors.ReportCompileError)(L);
            lua_settop(L, top);
            thread.Destroy();
            RemoveEnded(ctx, thread);
            return ResultCode.CompileError;
        }
        // Loading collects garbage, and a finalizer may have ended the script.
        if (thread.handle == 0)
        {
            RemoveEnded(ctx, thread);
            return ResultCode.Failed;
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
            if (thread.wantExit && thread.handle != 0)
            {
                SetStopped(L, false);   // functions that it gave away can still be called there
                thread.Destroy();
            }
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

    // Scripts without a thread: they run at once and to their end.

    /// <inheritdoc cref="SourceLoaderFunc"/>
    public delegate bool RawSourceLoaderFunc(nint L, string loaderArg);

    /// <summary>
    /// The table at the index becomes the script's environment, a new one for 0. What the chunk returned stays on the stack, above the
    /// message handler. An error in it is reported, and the result is still OK.
    /// </summary>
    public static ResultCode RunFileOnMainThread(string filePath, EnvType envType = EnvType.Default, int envIndex = 0,
        lua_CFunction? compileErrorCallback = null, lua_CFunction? runtimeErrorCallback = null) =>
        InternalRunOnMainThread(s_rawLoadFromFile, filePath, envType, envIndex, compileErrorCallback, runtimeErrorCallback);

    /// <inheritdoc cref="RunFileOnMainThread"/>
    public static ResultCode RunFileOnMainThreadEx(string filePath, RawSourceLoaderFunc? loader, EnvType envType = EnvType.Default, int envIndex = 0,
        lua_CFunction? compileErrorCallback = null, lua_CFunction? runtimeErrorCallback = null) =>
        InternalRunOnMainThread(loader ?? s_rawLoadFromFile, filePath, envType, envIndex, compileErrorCallback, runtimeErrorCallback);

    /// <inheritdoc cref="RunFileOnMainThread"/>
    public static ResultCode RunStringOnMainThread(string source, EnvType envType = EnvType.Default, int envIndex = 0,
        lua_CFunction? compileErrorCallback = null, lua_CFunction? runtimeErrorCallback = null) =>
        InternalRunOnMainThread(s_rawLoadFromString, source, envType, envIndex, compileErrorCallback, runtimeErrorCallback);

    static ResultCode InternalRunOnMainThread(RawSourceLoaderFunc loader, string loaderArg, EnvType envType, int envIndex,
        lua_CFunction? compileErrorCallback, lua_CFunction? runtimeErrorCallback)
    {
        nint L = GetLuaMainThread();
        if (L == 0 || lua_status(L) == LUA_YIELD) return ResultCode.Failed;
        int top = lua_gettop(L);
        if (envIndex != 0) envIndex = lua_absindex(L, envIndex);
        lua_checkstack(L, 8);
        lua_pushcfunction(L, runtimeErrorCallback ?? LuaErrors.ReportRunTimeError);
        if (!loader(L, loaderArg))
        {
            (compileErrorCallback ?? LuaErrors.ReportCompileError)(L);
            lua_settop(L, top);
            return ResultCode.CompileError;
        }
        try
        {
            PushEnvTable(L, envType, envIndex);
            lua_pcall(L, 0, LUA_MULTRET, top + 1);
        }
        catch (Exception e)
        {
            LuaTinker.LogError(e.ToString());
        }
        return ResultCode.OK;
    }

    /// <summary>
    /// Gives the chunk on top of the stack an environment: the table at the index, or a new one for 0. The result is the name of the
    /// upvalue that holds it, "" when the chunk runs on the globals.
    /// </summary>
    public static string PushEnvTable(nint L, EnvType envType, int envTable)
    {
        if (envType == EnvType.None || !lua_isfunction(L, -1)) return "";
        int chunk = lua_gettop(L);
        if (envTable != 0 && lua_istable(L, envTable)) lua_pushvalue(L, envTable);
        else lua_newtable(L);

        bool showsGlobals = (envType & (EnvType.DisableRead | EnvType.Read)) == 0;
        if (showsGlobals && (envType & EnvType.DisableWrite) == 0) ShowGlobals(L);
        else
        {
            lua_createtable(L, 0, 2);
            if (showsGlobals)
            {
                lua_pushglobaltable(L);
                lua_setfield(L, -2, "__index");
            }
            if ((envType & EnvType.DisableWrite) != 0)
            {
                lua_pushcfunction(L, s_refuseWrite);
                lua_setfield(L, -2, "__newindex");
            }
            lua_setmetatable(L, -2);
        }
        string name = lua_setupvalue(L, chunk, 1);
        // A compiled chunk may come without names; its environment is the first upvalue all the same.
        if (name == "" && lua_gettop(L) == chunk) name = LUA_ENV;
        lua_settop(L, chunk);
        return name;
    }

    /// <summary>The same, and a reference to the environment in the registry; LUA_NOREF when there is none.</summary>
    static int MakeEnvironment(nint L, EnvType envType, int envTable)
    {
        if (PushEnvTable(L, envType, envTable) != LUA_ENV || lua_getupvalue(L, -1, 1) == null) return LUA_NOREF;
        return luaL_ref(L, LUA_REGISTRYINDEX);
    }

    static bool LoadFile(nint L, string filePath, out ScriptFile file)
    {
        if (ScriptFile.Load(L, filePath, null, out file) == LUA_OK) return true;
        LuaTinker.LogError("Load lua failed: {0}, {1}", file.Name ?? "", filePath);
        return false;
    }
}
