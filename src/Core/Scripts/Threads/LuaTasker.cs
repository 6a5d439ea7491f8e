using System;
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

    public enum ResultCode { OK, CompileError, Failed }

    static LuaContext? _DefaultContext, _CurrentContext;

    public static bool hasInitialized => _CurrentContext is { mainThread: not 0 };

    public static LuaContext? GetContext() => _CurrentContext;
    public static LuaTinker.Context? GetTinkerContext() => _CurrentContext?.tinker;
    public static nint GetLuaMainThread() => _CurrentContext?.mainThread ?? 0;
    public static LuaThread? GetCurrentRunningScript() => _CurrentContext?.currentThread;
    public static bool IsWorking() => _CurrentContext is { } ctx && (ctx.children.Count > 0 || ctx.postRunInfo.Count > 0);

    /// <summary>False: it was current already. Null stands for the context made at start-up.</summary>
    public static bool MakeCurrent(LuaContext? ctx)
    {
        if (ctx == _CurrentContext && ctx != null) return false;
        SetCurrent(ctx ?? _DefaultContext);
        return true;
    }

    static void SetCurrent(LuaContext? ctx)
    {
        _CurrentContext = ctx;
        LuaTinker.CurrentContext = ctx?.tinker;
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
        if (_CurrentContext is not { mainThread: not 0 } ctx) return ResultCode.OK;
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
        bank != null ? bank.Find(threadId) : _CurrentContext?.children.Find(thread => thread.threadId == threadId);

    // Scripts without a thread: they run at once and to their end.

    /// <inheritdoc cref="SourceLoaderFunc"/>
    public delegate bool RawSourceLoaderFunc(nint L, string loaderArg);

    /// <summary>
    /// The table at the index becomes the script's environment, a new one for 0. What the chunk returned stays on the stack, above the
    /// message handler. An error in it is reported, and the result is still OK.
    /// </summary>
    public static ResultCode RunFileOnMainThread(string filePath, EnvType envType = EnvType.Default, int envIndex = 0,
        lua_CFunction? compileErrorCallback = null, lua_CFunction? runtimeErrorCallback = null) =>
        InternalRunOnMainThread(_RawLoadFromFile, filePath, envType, envIndex, compileErrorCallback, runtimeErrorCallback);

    /// <inheritdoc cref="RunFileOnMainThread"/>
    public static ResultCode RunFileOnMainThreadEx(string filePath, RawSourceLoaderFunc? loader, EnvType envType = EnvType.Default, int envIndex = 0,
        lua_CFunction? compileErrorCallback = null, lua_CFunction? runtimeErrorCallback = null) =>
        InternalRunOnMainThread(loader ?? _RawLoadFromFile, filePath, envType, envIndex, compileErrorCallback, runtimeErrorCallback);

    /// <inheritdoc cref="RunFileOnMainThread"/>
    public static ResultCode RunStringOnMainThread(string source, EnvType envType = EnvType.Default, int envIndex = 0,
        lua_CFunction? compileErrorCallback = null, lua_CFunction? runtimeErrorCallback = null) =>
        InternalRunOnMainThread(_RawLoadFromString, source, envType, envIndex, compileErrorCallback, runtimeErrorCallback);

    static ResultCode InternalRunOnMainThread(RawSourceLoaderFunc loader, string loaderArg, EnvType envType, int envIndex,
        lua_CFunction? compileErrorCallback, lua_CFunction? runtimeErrorCallback)
    {
        nint L = GetLuaMainThread();
        if (L == 0 || lua_status(L) == LUA_YIELD) return ResultCode.Failed;
        int top = lua_gettop(L);
        if (envIndex != 0) envIndex = lua_absindex(L, envIndex);
        lua_checkstack(L, 8);
        lua_pushcfunction(L, runtimeErrorCallback ?? LuaTinker.ReportRunTimeError);
        if (!loader(L, loaderArg))
        {
            (compileErrorCallback ?? LuaTinker.ReportCompileError)(L);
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

    static readonly RawSourceLoaderFunc _RawLoadFromFile = static (L, filePath) => LoadFile(L, filePath, out _);
    static readonly RawSourceLoaderFunc _RawLoadFromString = static (L, source) => luaL_loadstring(L, source) == LUA_OK;

    static readonly lua_CFunction EnvMetaSet_WriteDisable = static L =>
    {
        LuaTinker.LogError("EnvMetaSet_Disable: {0}[\"{1}\"] = {2}",
            luaL_tolstring(L, 1, out _), luaL_tolstring(L, 2, out _), luaL_tolstring(L, 3, out _));
        return 0;
    };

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
                lua_pushcfunction(L, EnvMetaSet_WriteDisable);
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
}
