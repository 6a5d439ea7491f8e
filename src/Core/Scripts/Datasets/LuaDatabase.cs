using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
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

    static string? _ROOT, _LOCAL_ROOT;

    /// <summary>Where the loose files of datasets lie. Null brings both folders back to those of the project.</summary>
    [AllowNull]
    public static string ROOT
    {
        get => _ROOT ?? ProjectPath.LUA_DATABASE_ROOT;
        set => (_ROOT, _LOCAL_ROOT) = (value, value == null ? null : _LOCAL_ROOT);
    }

    /// <summary>Where they were installed; null while the game has set a folder of its own.</summary>
    static string? INSTALLED_ROOT => _ROOT == null ? ProjectPath.LUA_DATABASE_INSTALLED_ROOT : null;

    /// <summary>The same inside the data package.</summary>
    [AllowNull]
    public static string LOCAL_ROOT
    {
        get => _LOCAL_ROOT ?? ProjectPath.LUA_DATABASE_LOCAL_ROOT;
        set => (_LOCAL_ROOT, _ROOT) = (value, value == null ? null : _ROOT);
    }

    // What scripts do with datasets themselves.

    static readonly luaL_Reg[] s_library =
    [
        new("Load", static L =>
        {
            string name = luaL_checkstring(L, 1);
            if (PushLoaded(L, name)) return 1;
            if (!PushNew(L, name, true)) return 0;
            LuaTinker.Print(">>DatasetTool: load dataset: {0} succeeded!", name);
            return 1;
        }),
        new("Unload", static L =>
        {
            lua_pushboolean(L, Unload(L, luaL_checkstring(L, 1)));
            return 1;
        }),
        new("UnloadAll", static L =>
        {
            lua_pushboolean(L, UnloadAll(L));
            return 1;
        }),
    ];

    static readonly lua_CFunction s_openLibrary = static L =>
    {
        luaL_newlib(L, s_library);
        return 1;
    };

    // The keys of a dataset, or of the table that a command gives. They come in Lua's order unless they are to be sorted.

    public List<string> GetTableSKeys(string cmd, bool sort = false, Comparison<string>? pred = null, bool skipMetaKey = true) =>
        Keys(CreateQuery(cmd, nameof(GetTableSKeys)), skipMetaKey ? s_text : s_anyText, sort, pred);

    public List<string> GetDatasetSKeys(string name, bool sort = false, Comparison<string>? pred = null, bool skipMetaKey = true) =>
        DatasetKeys(name, skipMetaKey ? s_text : s_anyText, sort, pred);

    public List<double> GetTableNKeys(string cmd, bool sort = false, Comparison<double>? pred = null) =>
        Keys(CreateQuery(cmd, nameof(GetTableNKeys)), s_number, sort, pred);

    public List<double> GetDatasetNKeys(string name, bool sort = false, Comparison<double>? pred = null) => DatasetKeys(name, s_number, sort, pred);

    public List<int> GetTableIKeys(string cmd, bool sort = false, Comparison<int>? pred = null) =>
        Keys(CreateQuery(cmd, nameof(GetTableIKeys)), s_integer, sort, pred);

    public List<int> GetDatasetIKeys(string name, bool sort = false, Comparison<int>? pred = null) => DatasetKeys(name, s_integer, sort, pred);

    List<T> DatasetKeys<T>(string name, KeyReader<T> read, bool sort, Comparison<T>? pred)
    {
        int top = lua_gettop(L);
        try
        {
            return Keys(CreateQuery(PushDataset(name), name), read, sort, pred);
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    /// <summary>The query's table lies on top of the stack.</summary>
    List<T> Keys<T>(Query? query, KeyReader<T> read, bool sort, Comparison<T>? pred)
    {
        using (query)
        {
            using var keys = GlobalBuffer<T>.Get();
            if (query != null && query.Validate()) ForEach(L, read, (_, key) => keys.Add(key));
            if (sort && pred != null) keys.Sort(pred);
            else if (sort) keys.Sort();
            return keys.ToList();
        }
    }
}
