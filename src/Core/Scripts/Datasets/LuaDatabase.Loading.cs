using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaDatabase
{
    /// <summary>A file can be locked for a moment by whoever writes it. There is no waiting between the tries: this is the main thread.</summary>
    const int ReadingTries = 5;

    public bool Load(string name) => Load(name, out _);

    public bool Load(string name, out bool alreadyLoaded)
    {
        alreadyLoaded = IsLoaded(name);
        if (alreadyLoaded) return true;
        int top = lua_gettop(L);
        bool loaded = PushNew(L, name, false);
        lua_settop(L, top);
        return loaded;
    }

    public bool Reload(string name)
    {
        Unload(name);
        return Load(name);
    }

    /// <summary>
    /// Pushes the compiled chunk of the dataset's file, or the message of what is wrong with it, which is logged. Without a file the
    /// status is LUA_ERRFILE and nothing is pushed.
    /// </summary>
    public static int LoadDataset(nint L, string filename, bool callFromLua)
    {
        if (!ScriptFile.Find(filename.Replace('.', '/'), out ScriptFile file, ROOT, LOCAL_ROOT, INSTALLED_ROOT)) return LUA_ERRFILE;
        int status = file.Load(L);
        for (int tries = 1; status == LUA_ERRFILE && tries < ReadingTries; tries++)
        {
            lua_pop(L, 1);
            status = file.Load(L);
        }
        if (status != LUA_OK)
        {
            LuaTinker.LogError(file.InPackage ? "error loading module '{0}' from buffer {1} :\n\t{2}" : "error loading module '{0}' from file {1} :\n\t{2}",
                filename, file.Path, lua_tostring(L, -1));
        }
        return status;
    }

    /// <summary>Leaves the dataset on top of the stack. False: there is none; the stack is the caller's to restore.</summary>
    static bool PushNew(nint L, string name, bool callFromLua)
    {
        try
        {
            string[] parts = GetDatasetTableList(name);
            if (parts[0] is CACHE_NAME or DATASET_KEY_NAME)
            {
                LuaTinker.LogError("Dataset '{0}' is refused: {1}.{2} belongs to the database itself.", name, ROOT_NAME, parts[0]);
                return false;
            }
            luaL_checkstack(L, 4, name);
            lua_pushcfunction(L, LuaTinker.ReportRunTimeError);
            int handler = lua_gettop(L), dataset = handler + 1;
            if (LoadDataset(L, name, callFromLua) != LUA_OK || lua_pcall(L, 0, 1, handler) != LUA_OK || !lua_istable(L, dataset)) return false;

            int parent = PushNamespaceTable(L, parts, parts.Length - 1);
            if (parent != 0)
            {
                lua_pushvalue(L, dataset);
                lua_setfield(L, parent, parts[^1]);
            }
            CacheLoadedDataset(L, name, dataset, callFromLua);
            lua_settop(L, dataset);
            return true;
        }
        catch (Exception e)
        {
            LuaTinker.LogError(callFromLua ? "Database: load dataset failed: \"{0}\", exception: {1}" : "Database: load dataset failed: \"{0}:{1}\"", name, e);
            return false;
        }
    }
}
