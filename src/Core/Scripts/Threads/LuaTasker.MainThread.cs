using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

// Scripts without a thread: they run at once and to their end.
partial class LuaTasker
{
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
}
