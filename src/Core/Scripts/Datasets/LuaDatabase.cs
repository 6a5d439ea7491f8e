using System;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// The game's tables, called datasets: Lua files that return one table each, found by dotted names. Scripts reach "items.weapons" as
/// Database.items.weapons. Operations leave the stack as it was, but for those that push. Main thread only.
/// </summary>
public sealed partial class LuaDatabase : IDisposable
{
    public const string
        LIB_NAME = "DBLib",
        ROOT_NAME = "Database",
        CACHE_NAME = "loaded",
        DATASET_KEY_NAME = "__name";

    static LuaDatabase? _sharedInstance;

    nint _L;
    int m_thisRef = LUA_NOREF;

    public LuaDatabase(nint L)
    {
        _L = L;
        int top = lua_gettop(L);
        try
        {
            luaL_requiref(L, LIB_NAME, s_openLibrary, true);
            lua_createtable(L, 0, 2);
            lua_pushstring(L, ROOT_NAME);
            lua_setfield(L, -2, DATASET_KEY_NAME);
            PushWeakTable(L);
            lua_setfield(L, -2, CACHE_NAME);
            lua_setglobal(L, ROOT_NAME);
            lua_newtable(L);
            lua_setfield(L, LUA_REGISTRYINDEX, HeldName);
            PushWeakTable(L, "k");
            lua_setfield(L, LUA_REGISTRYINDEX, EndsName);
            m_thisRef = ObjectCache.MakeLuaRef(L, this, out _, ObjectCache.__gc_disposable);
        }
        catch (LuaException e)
        {
            ULogFile.sharedInstance.LogException(e);
        }
        lua_settop(L, top);
    }

    public static LuaDatabase? sharedInstance => _sharedInstance;

    /// <summary>On the scheduler's state; without one there is no database.</summary>
    public static void Open()
    {
        if (_sharedInstance == null && LuaTasker.GetLuaMainThread() is var L and not 0) _sharedInstance = new LuaDatabase(L);
    }

    public static void Close()
    {
        _sharedInstance?.Dispose();
        _sharedInstance = null;
    }

    nint L => _L != 0 ? _L : throw new ObjectDisposedException(nameof(LuaDatabase));

    /// <summary>None when the database is closed.</summary>
    public NLuaState GetLuaState() => _L;

    public int GetLuaTop() => lua_gettop(L);
    public void SetLuaTop(int top) => lua_settop(L, top);

    /// <summary>Closing the state does this too.</summary>
    public void Dispose()
    {
        if (_L == 0) return;
        DisposeTool();
        luaL_unref(_L, LUA_REGISTRYINDEX, m_thisRef);
        (_L, m_thisRef) = (0, LUA_NOREF);
        if (_sharedInstance == this) _sharedInstance = null;
    }
}
