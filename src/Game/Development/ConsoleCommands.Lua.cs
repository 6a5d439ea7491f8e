/*
 * Runs a Lua script from the data folder on the main Lua state, for the console command and for
 * callers of Lua.Run. The script gets a fresh table as its environment, and the Lua stack ends at
 * the height it had.
 */
using Engine;
using Morvek.Base;
using NativeLua;
using static NativeLua.LuaDLL;

namespace PlumeGame;

partial class ConsoleCommands
{
    [ConsoleMethod("lua.dofile", "run a lua script from file")]
    public static void lua_run_file(string path) => Lua.Run(path);

    /// <summary>Runs a script of the game once more, with variables of its own.</summary>
    public static class Lua
    {
        static readonly LuaTasker.RawSourceLoaderFunc s_load = static (L, name) => SourceCache.Get(L).RawLoadFromFile(name, false);

        /// <param name="assetPath">Below the data folder, such as "LuaRoot/Hints.lua".</param>
        public static void Run(string assetPath)
        {
            if (!assetPath.EndsWith(".lua") && !assetPath.EndsWith(".luac")) return;
            string file = StringUtils.MakeRelativePath(LuaTinker.ROOT, $"{ProjectPath.GetAssetRoot()}/{assetPath}").Replace('\\', '/');
            LuaStartup.Ensure();
            nint L = LuaTasker.GetLuaMainThread();
            if (L == 0) return;
            int top = lua_gettop(L);
            try
            {
                lua_newtable(L);
                // The new table lies just above the old top: with 3 values before, its index is 4.
                LuaTasker.RunFileOnMainThreadEx(file, s_load, EnvType.Default, top + 1);
            }
            finally
            {
                // Also drops what a failed run left on the stack.
                lua_settop(L, top);
            }
        }
    }
}
