/*
 * Gives Lua its ways to load one script from another: a searcher for "require", a function that
 * only loads a file and one that also runs it. All three find and compile through ScriptFile,
 * which leaves either the chunk or a message on top of the stack. AddLoader puts a searcher into
 * package.searchers, and "require" uses it only after that.
 */
using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>How scripts load others.</summary>
static class ScriptLoading
{
    /// <summary>Finds the modules that "require" names, with "." between folder and file, among loose files and in the data package.</summary>
    public static readonly lua_CFunction loader_Luac = static L =>
    {
        string module = luaL_checkstring(L, 1);
        // No result lets "require" go on to its next searcher.
        if (!ScriptFile.Find(ToFileName(module), out ScriptFile file)) return 0;
        if (file.Load(L) == LUA_OK) return 1;
        return luaL_error(L, file.InPackage ? "error loading module {0} from buffer {1} :\n\t{2}" : "error loading module {0} from file {1} :\n\t{2}",
            module, file.InPackage ? file.Name : file.Path, lua_tostring(L, -1));
    };

    /// <summary>Name, mode, environment: gives the chunk, or nil and the error.</summary>
    internal static readonly lua_CFunction LoadFile = static L =>
    {
        // Asked before loading, since the pushed chunk could itself land at index 3. An explicit
        // nil counts as an environment.
        bool hasEnvironment = !lua_isnone(L, 3);
        if (ScriptFile.Load(L, luaL_optstring(L, 1, ""), luaL_optstring(L, 2, ""), out _) != LUA_OK)
        {
            lua_pushnil(L);
            lua_insert(L, -2);
            return 2;
        }
        if (!hasEnvironment) return 1;
        int chunk = lua_gettop(L);
        lua_pushvalue(L, 3);
        lua_setupvalue(L, chunk, 1);
        // Drops the environment if the chunk had no upvalue to take it.
        lua_settop(L, chunk);
        return 1;
    };

    /// <summary>Runs the file, which may yield, and gives its results.</summary>
    internal static readonly lua_CFunction DoFile = static L =>
    {
        string name = luaL_optstring(L, 1, "");
        // Leaves just the name below the chunk, which s_giveResults counts on: two results make a
        // top of 3, and 3 - 1 are returned.
        lua_settop(L, 1);
        if (ScriptFile.Load(L, name, null, out _) != LUA_OK) return lua_error(L);
        return lua_callk(L, 0, LUA_MULTRET, 0, s_giveResults);
    };

    static readonly lua_KFunction s_giveResults = static (L, _, _) => lua_gettop(L) - 1;

    /// <summary>
    /// "a.b" becomes "a/b.lua"; "a/b.lua" stays, as its last dot is no folder mark.
    /// </summary>
    static string ToFileName(string module) =>
        module.EndsWith(ScriptPaths.SourceExtension, StringComparison.OrdinalIgnoreCase)
        || module.EndsWith(ScriptPaths.CompiledExtension, StringComparison.OrdinalIgnoreCase)
            ? module
            : module.Replace('.', '/') + ScriptPaths.SourceExtension;

    /// <summary>Adds a searcher for "require".</summary>
    public static bool AddLoader(nint L, lua_CFunction loader)
    {
        int top = lua_gettop(L);
        try
        {
            lua_getglobal(L, "package");
            if (!lua_istable(L, -1)) return false;
            lua_getfield(L, -1, "searchers");
            if (!lua_istable(L, -1)) luaL_error(L, "package.searchers must be a table", []);
            lua_pushcfunction(L, loader);
            int count = (int)lua_rawlen(L, -2);
            for (int i = 1; i <= count; i++)
            {
                lua_rawgeti(L, -2, i);
                if (lua_rawequal(L, -1, -2)) luaL_error(L, "loader has been alreadly loaded!", []);
                lua_pop(L, 1);
            }
            // Goes last, so the searchers already there are asked first.
            lua_rawseti(L, -2, count + 1);
            return true;
        }
        finally
        {
            lua_settop(L, top);
        }
    }
}
