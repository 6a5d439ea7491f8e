using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using Morvek.Base;
using static NativeLua.LuaDLL;
using NativeTable = NativeLua.LuaTinker.Table;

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

    static LuaDatabase? s_sharedInstance;
    static string? s_root, s_localRoot;

    /// <summary>What scripts can do with datasets themselves.</summary>
    static readonly luaL_Reg[] s_library =
    [
        new("Load", static L =>
        {
            string name = luaL_checkstring(L, 1);
            if (LoadedDatasets.Push(L, name)) return 1;
            if (!LoadedDatasets.PushNew(L, name, true)) return 0;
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

    readonly DatabaseTool _tool;
    nint _L;
    int _thisRef = LUA_NOREF;

    public LuaDatabase(nint L)
    {
        _L = L;
        _tool = new DatabaseTool(this);
        int top = lua_gettop(L);
        try
        {
            luaL_requiref(L, LIB_NAME, s_openLibrary, true);
            LoadedDatasets.MakeTables(L);
            _thisRef = ObjectCache.MakeLuaRef(L, this, out _, ObjectCache.__gc_disposable);
        }
        catch (LuaException e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        lua_settop(L, top);
    }

    public static LuaDatabase? sharedInstance => s_sharedInstance;

    /// <summary>On the scheduler's state; without one there is no database.</summary>
    public static void Open()
    {
        if (s_sharedInstance == null && LuaTasker.GetLuaMainThread() is var L and not 0) s_sharedInstance = new LuaDatabase(L);
    }

    public static void Close()
    {
        s_sharedInstance?.Dispose();
        s_sharedInstance = null;
    }

    internal nint L => _L != 0 ? _L : throw new ObjectDisposedException(nameof(LuaDatabase));

    /// <summary>None when the database is closed.</summary>
    public NLuaState GetLuaState() => _L;

    public int GetLuaTop() => lua_gettop(L);
    public void SetLuaTop(int top) => lua_settop(L, top);

    /// <summary>Closing the state does this too.</summary>
    public void Dispose()
    {
        if (_L == 0) return;
        _tool.Dispose();
        luaL_unref(_L, LUA_REGISTRYINDEX, _thisRef);
        (_L, _thisRef) = (0, LUA_NOREF);
        if (s_sharedInstance == this) s_sharedInstance = null;
    }

    /// <summary>Where the loose files of datasets lie. Null brings both folders back to those of the project.</summary>
    [AllowNull]
    public static string ROOT
    {
        get => s_root ?? ProjectPath.LUA_DATABASE_ROOT;
        set => (s_root, s_localRoot) = (value, value == null ? null : s_localRoot);
    }

    /// <summary>Where the loose files were installed; null while the game has set a folder of its own.</summary>
    internal static string? INSTALLED_ROOT => s_root == null ? ProjectPath.LUA_DATABASE_INSTALLED_ROOT : null;

    /// <summary>Where datasets lie in the data package.</summary>
    [AllowNull]
    public static string LOCAL_ROOT
    {
        get => s_localRoot ?? ProjectPath.LUA_DATABASE_LOCAL_ROOT;
        set => (s_localRoot, s_root) = (value, value == null ? null : s_root);
    }

    /// <summary>
    /// Each file by itself: what the player's language does not have, in the game's own data or in what was installed, comes from the language that takes
    /// its place.
    /// </summary>
    internal static bool FindFile(string name, out ScriptFile file)
    {
        if (s_root != null || s_localRoot != null) return ScriptFile.Find(name, out file, ROOT, LOCAL_ROOT, INSTALLED_ROOT);
        string locale = ProjectPath.dbLocale, fallback = ProjectPath.dbLocaleFallback;
        return fallback == "" || fallback == locale
            ? FindFile(name, locale, out file, isMandatory: true)
            : FindFile(name, locale, out file, isMandatory: false) || FindFile(name, fallback, out file, isMandatory: true);
    }

    static bool FindFile(string name, string locale, out ScriptFile file, bool isMandatory) => ScriptFile.Find(
        name, out file, ProjectPath.GetDatabaseFolder(locale, isInstalled: false), ProjectPath.GetPackedDatabaseFolder(locale),
        ProjectPath.GetDatabaseFolder(locale, isInstalled: true), isMandatory);

    // The loaded datasets.

    /// <inheritdoc cref="LoadedDatasets.OnLoaded"/>
    public static event Action<nint, long, string, bool> datasetLoadedCallback
    {
        add => LoadedDatasets.OnLoaded += value;
        remove => LoadedDatasets.OnLoaded -= value;
    }

    /// <inheritdoc cref="LoadedDatasets.OnCollected"/>
    public static event Action<nint, long, string> datasetUnloadEvent
    {
        add => LoadedDatasets.OnCollected += value;
        remove => LoadedDatasets.OnCollected -= value;
    }

    public bool Load(string name) => Load(name, out _);

    public bool Load(string name, out bool alreadyLoaded)
    {
        alreadyLoaded = IsLoaded(name);
        if (alreadyLoaded) return true;
        int top = lua_gettop(L);
        bool loaded = LoadedDatasets.PushNew(L, name, false);
        lua_settop(L, top);
        return loaded;
    }

    public bool Reload(string name)
    {
        Unload(name);
        return Load(name);
    }

    public bool IsLoaded(string name) => IsLoaded(L, name);
    public static bool IsLoaded(nint L, string name) => LoadedDatasets.IsLoaded(L, name);

    public List<string> GetAllLoadedDatasetNames() => GetAllLoadedDatasetNames(L);
    public static List<string> GetAllLoadedDatasetNames(nint L) => LoadedDatasets.GetNames(L);

    /// <inheritdoc cref="LoadedDatasets.Keep"/>
    public static bool CacheLoadedDataset(nint L, string name, int datasetIndex, bool callFromLua) => LoadedDatasets.Keep(L, name, datasetIndex, callFromLua);

    /// <inheritdoc cref="LoadedDatasets.Unload"/>
    public bool Unload(string name) => Unload(L, name);
    /// <inheritdoc cref="LoadedDatasets.Unload"/>
    public static bool Unload(nint L, string name) => LoadedDatasets.Unload(L, name);

    /// <summary>False only when the database is closed.</summary>
    public bool UnloadAll() => _L != 0 && UnloadAll(_L);

    public static bool UnloadAll(nint L)
    {
        if (L == 0) return false;
        foreach (string name in GetAllLoadedDatasetNames(L)) Unload(L, name);
        return true;
    }

    /// <inheritdoc cref="LoadedDatasets.LoadFile"/>
    public static int LoadDataset(nint L, string filename, bool callFromLua) => LoadedDatasets.LoadFile(L, filename);

    // The part of a name before its last "." leads through tables below the database's.

    public static string[] GetDatasetTableList(string name) => name.Split('.');

    /// <inheritdoc cref="LoadedDatasets.PushNamespaceTable"/>
    public static int PushNamespaceTable(nint L, string[] namespaces, int count) => LoadedDatasets.PushNamespaceTable(L, namespaces, count);

    /// <inheritdoc cref="LoadedDatasets.TryPushNamespaceTable"/>
    public static bool TryPushNamespaceTable(nint L, string[] namespaces, out int tableIndex) =>
        LoadedDatasets.TryPushNamespaceTable(L, namespaces, out tableIndex);

    // Queries.

    /// <summary>Reads the fields of the table at the index, which stays on the stack as long.</summary>
    public Query CreateQuery(int tableIndex, string? tag)
    {
        Query query = SimplePool<Query>.sharedInstance.Allocate();
        query.Begin(L, tableIndex, tag);
        return query;
    }

    /// <summary>Reads the fields of the table that an expression like "items.weapons" gives. It lies on the stack until the query ends.</summary>
    public Query? CreateQuery(string cmd, string? tag)
    {
        int top = lua_gettop(L);
        try
        {
            QueryScript.PushGlobals(L);
            Query query = SimplePool<Query>.sharedInstance.Allocate();
            query.Begin(L, cmd, top + 1, tag);
            return query;
        }
        catch (Exception e)
        {
            lua_settop(L, top);
            LuaTinker.LogError(e.ToString());
            return null;
        }
    }

    /// <inheritdoc cref="QueryScript.PushGlobals"/>
    public static void CreateEnvTable(nint L) => QueryScript.PushGlobals(L);

    /// <summary>
    /// Runs Lua text and leaves all its results on the stack, whatever number is asked for; the result is how many. 0 also when it
    /// fails, which is reported.
    /// </summary>
    public int DoString(string cmd, int rvalNum = LUA_MULTRET, bool newEnv = false)
    {
        int top = lua_gettop(L);
        if (newEnv) QueryScript.PushGlobals(L);
        bool succeeded = QueryScript.Run(L, cmd, newEnv ? top + 1 : 0, LUA_MULTRET);
        if (newEnv) lua_remove(L, top + 1);
        return succeeded ? lua_gettop(L) - top : 0;
    }

    // Values of datasets and of Lua text by the type that is wanted. The stack stays as it is, also when a value is of another kind.

    /// <summary>The elements of the array that an expression like "items.weapons" gives; none when there is no table.</summary>
    public List<T> GetTableIValues<T>(string cmd)
    {
        using Query? query = CreateQuery(cmd, nameof(GetTableIValues));
        using var values = GlobalBuffer<T>.Get();
        if (query == null || !query.Validate()) return [];
        for (int i = 1, count = (int)lua_rawlen(L, -1); i <= count; i++)
        {
            lua_rawgeti(L, -1, i);
            values.Add(LuaTinker.Pop<T>(L)!);
        }
        return values.ToList();
    }

    /// <summary>Runs Lua text and gives the last of its results.</summary>
    public T? QueryStringValue<T>(string code)
    {
        Run(code, out T? value);
        return value;
    }

    /// <summary>The value of an expression, the last one if it has more.</summary>
    public T? QueryValue<T>(string cmd) => QueryStringValue<T>("return " + cmd);

    /// <summary>The value behind a path of keys in a loaded dataset.</summary>
    public T? QueryValue<T>(string dataset, object?[]? xpath)
    {
        DatasetValues.Push(L, dataset, xpath);
        return LuaTinker.Pop<T>(L);
    }

    /// <summary>False: the expression failed, or has no value that can be read as that type.</summary>
    public bool TryGetValue<T>(string cmd, out T? value)
    {
        value = default;
        try
        {
            return Run("return " + cmd, out value);
        }
        catch (Exception)
        {
            return false;
        }
    }

    bool Run<T>(string code, out T? value)
    {
        int top = lua_gettop(L);
        try
        {
            bool found = DoString(code, 1, true) > 0;
            value = found ? LuaTinker.Pop<T>(L) : default;
            return found;
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    // Values of datasets on the stack: nil where there is none. The result is the index.

    /// <inheritdoc cref="DatasetValues.Push(nint, string)"/>
    public int PushDataset(string name) => DatasetValues.Push(L, name);
    public int PushDatasetValue(string name, int key) => DatasetValues.Push(L, name, key);
    /// <inheritdoc cref="DatasetValues.Push(nint, string, string)"/>
    public int PushDatasetValue(string name, string key) => DatasetValues.Push(L, name, key);
    /// <inheritdoc cref="DatasetValues.Push(nint, string, object?[])"/>
    public int _PushDatasetValueXPath(string name, object?[]? path) => DatasetValues.Push(L, name, path);

    // The keys of a dataset, or of the table that a command gives. They come in Lua's order unless they are to be sorted.

    public List<string> GetTableSKeys(string cmd, bool sort = false, Comparison<string>? pred = null, bool skipMetaKey = true) =>
        Keys(CreateQuery(cmd, nameof(GetTableSKeys)), skipMetaKey ? TableWalk.Text : TableWalk.AnyText, sort, pred);

    public List<string> GetDatasetSKeys(string name, bool sort = false, Comparison<string>? pred = null, bool skipMetaKey = true) =>
        DatasetKeys(name, skipMetaKey ? TableWalk.Text : TableWalk.AnyText, sort, pred);

    public List<double> GetTableNKeys(string cmd, bool sort = false, Comparison<double>? pred = null) =>
        Keys(CreateQuery(cmd, nameof(GetTableNKeys)), TableWalk.Number, sort, pred);

    public List<double> GetDatasetNKeys(string name, bool sort = false, Comparison<double>? pred = null) => DatasetKeys(name, TableWalk.Number, sort, pred);

    public List<int> GetTableIKeys(string cmd, bool sort = false, Comparison<int>? pred = null) =>
        Keys(CreateQuery(cmd, nameof(GetTableIKeys)), TableWalk.Integer, sort, pred);

    public List<int> GetDatasetIKeys(string name, bool sort = false, Comparison<int>? pred = null) => DatasetKeys(name, TableWalk.Integer, sort, pred);

    List<T> DatasetKeys<T>(string name, TableWalk.KeyReader<T> read, bool sort, Comparison<T>? pred)
    {
        int top = lua_gettop(L);
        try
        {
            return Keys(CreateQuery(DatasetValues.Push(L, name), name), read, sort, pred);
        }
        finally
        {
            lua_settop(L, top);
        }
    }

    /// <summary>The query's table lies on top of the stack.</summary>
    List<T> Keys<T>(Query? query, TableWalk.KeyReader<T> read, bool sort, Comparison<T>? pred)
    {
        using (query)
        {
            using var keys = GlobalBuffer<T>.Get();
            if (query != null && query.Validate()) TableWalk.ForEach(L, read, (_, key) => keys.Add(key));
            if (sort && pred != null) keys.Sort(pred);
            else if (sort) keys.Sort();
            return keys.ToList();
        }
    }

    // Tables of Lua, datasets or others. The first three walks take the table from the top of the stack.

    /// <inheritdoc cref="TableWalk.ForEachText"/>
    public static bool LuaTable_sForEach(nint L, Action<nint, string> loopBody) => TableWalk.ForEachText(L, loopBody);

    /// <summary>Whole numbers.</summary>
    public static bool LuaTable_iForEach(nint L, Action<nint, int> loopBody) => TableWalk.ForEach(L, TableWalk.Integer, loopBody);

    /// <summary>All numbers.</summary>
    public static bool LuaTable_dForEach(nint L, Action<nint, double> loopBody) => TableWalk.ForEach(L, TableWalk.Number, loopBody);

    /// <inheritdoc cref="DatabaseTool.WalkDataset(NativeTable, lua_CFunction, lua_CFunction, lua_CFunction, lua_CFunction, bool)"/>
    public bool WalkDataset(NativeTable table, lua_CFunction? iVisit, lua_CFunction? nVisit, lua_CFunction? sVisit, lua_CFunction? xVisit, bool recursive) =>
        _tool.WalkDataset(table, iVisit, nVisit, sVisit, xVisit, recursive);

    /// <inheritdoc cref="DatabaseTool.VisitDataset"/>
    public bool VisitDataset(NativeTable table, Delegate? iVisit, Delegate? nVisit, Delegate? sVisit, Delegate? xVisit, bool recursive) =>
        _tool.VisitDataset(table, iVisit, nVisit, sVisit, xVisit, recursive);

    /// <inheritdoc cref="DatabaseTool.WalkDataset(NativeTable, NativeTable)"/>
    public bool WalkDataset(NativeTable table, NativeTable visitor) => _tool.WalkDataset(table, visitor);

    /// <inheritdoc cref="DatabaseTool.WalkDataset_Default"/>
    public bool WalkDataset_Default(NativeTable table, NativeTable visitor) => _tool.WalkDataset_Default(table, visitor);

    public void PrintDataset(NativeTable table) => _tool.PrintDataset(table);

    /// <inheritdoc cref="DatabaseTool.SerializeTable"/>
    public string SerializeTable(NativeTable table, bool skipnewlines = false, bool campact = false) => _tool.SerializeTable(table, skipnewlines, campact);

    /// <inheritdoc cref="DatabaseTool.SerializeTable"/>
    public string SerializeTableToPythonDict(NativeTable table, bool skipnewlines = false, bool campact = false) =>
        _tool.SerializeTableToPythonDict(table, skipnewlines, campact);

    /// <inheritdoc cref="DatabaseTool.DeserializeTable"/>
    public LuaTable? DeserializeTable(string? text) => _tool.DeserializeTable(text);

    /// <inheritdoc cref="DatabaseTool.SetNumberSerializedFormat"/>
    public void SetNumberSerializedFormat(string? format) => _tool.SetNumberSerializedFormat(format);
}
