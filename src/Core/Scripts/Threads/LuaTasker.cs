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
}
