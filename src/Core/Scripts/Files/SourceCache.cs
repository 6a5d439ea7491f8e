using System;
using System.Collections.Generic;
using Morvek.Core;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// The compiled scripts of a Lua state, so that a file that several components run is read and compiled once. Main thread only.
/// </summary>
public sealed class SourceCache : IDisposable
{
    static readonly Dictionary<nint, SourceCache> s_sourceCaches = [];
    static LuaSourceFileWatchDog? s_watchDog;

    readonly nint L;
    readonly int _sourceTableRef, _thisRef;
    /// <summary>Loading collects garbage, and a finaliser may end the scripts, and this with them. The state itself then lasts until it has returned.</summary>
    bool _isDisposed;

    SourceCache(nint main)
    {
        L = main;
        s_sourceCaches[main] = this;
        lua_newtable(L);
        _sourceTableRef = luaL_ref(L, LUA_REGISTRYINDEX);
        // Closing the state ends the cache as well.
        _thisRef = ObjectCache.MakeLuaRef(L, this, out _, ObjectCache.__gc_disposable);
    }

    public static LuaSourceFileWatchDog watchDog => s_watchDog ??= new LuaSourceFileWatchDog();

    /// <summary>The cache of the state that the thread belongs to, made at the first call.</summary>
    public static SourceCache Get(nint L) => TryGet(L) ?? new SourceCache(ObjectCache.MainThreadOf(L));

    public static SourceCache? TryGet(nint L) => s_sourceCaches.GetValueOrDefault(ObjectCache.MainThreadOf(L));

    /// <summary>
    /// Pushes the script's chunk on the state's main thread, compiled anew when that is forced or the file has changed. False: there is
    /// none; pushed is the compiler's message or nil.
    /// </summary>
    public bool RawLoadFromFile(string filePath, bool force)
    {
        if (_isDisposed) return false;
        int top = lua_gettop(L);
        lua_checkstack(L, 4);
        try
        {
            lua_pushnil(L);
            if (!ScriptFile.Find(filePath, out ScriptFile file))
            {
                LuaTinker.LogError("Load lua failed: {0}, {1}", filePath, "there is no such script");
                return false;
            }
            lua_rawgeti(L, LUA_REGISTRYINDEX, _sourceTableRef);
            lua_getfield(L, -1, file.Path);
            if (force || !lua_isfunction(L, -1) || IsRunning() || watchDog.FileHasChanged(file.Path))
            {
                lua_pop(L, 1);
                if (!Compile(file, filePath))
                {
                    lua_replace(L, top + 1);
                    return false;
                }
            }
            SeparateEnvironment();
            lua_replace(L, top + 1);
            return true;
        }
        finally
        {
            lua_settop(L, top + 1);
        }
    }

    /// <summary>A chunk that was compiled before stays when the file has become faulty.</summary>
    bool Compile(ScriptFile file, string filePath)
    {
        if (file.Load(L) != LUA_OK)
        {
            LuaTinker.LogError("Load lua failed: {0}, {1}", file.Name, filePath);
            return false;
        }
        lua_pushvalue(L, -1);
        lua_setfield(L, -3, file.Path);
        if (!file.InPackage) watchDog.CacheFileTimeStamp(file.Path);
        return true;
    }

    /// <summary>Whether the chunk on top of the stack has not come to its end: it needs its environment itself.</summary>
    bool IsRunning()
    {
        var frame = new lua_Debug();
        for (int level = 0; lua_getstack(L, level, ref frame); level++)
        {
            lua_getinfo(L, "f", ref frame);
            bool isThis = lua_rawequal(L, -1, -2);
            lua_pop(L, 1);
            if (isThis) return true;
        }
        return false;
    }

    /// <summary>
    /// The functions of an earlier run share the chunk's environment. Whoever runs it next sets another, which must not become theirs:
    /// so the chunk gets that of a fresh one.
    /// </summary>
    void SeparateEnvironment()
    {
        if (luaL_loadstring(L, "") == LUA_OK) lua_upvaluejoin(L, -2, 1, -1, 1);
        lua_pop(L, 1);
    }

    /// <summary>Releases the caches of all states.</summary>
    public static void Close()
    {
        foreach (SourceCache cache in new List<SourceCache>(s_sourceCaches.Values)) cache.Dispose();
    }

    public void Dispose()
    {
        if (_isDisposed) return;
        _isDisposed = true;
        s_sourceCaches.Remove(L);
        luaL_unref(L, LUA_REGISTRYINDEX, _sourceTableRef);
        luaL_unref(L, LUA_REGISTRYINDEX, _thisRef);
    }
}
