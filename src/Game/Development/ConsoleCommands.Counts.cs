using System;
using System.Linq;
using Engine;
using Morvek.Core;
using NativeLua;
using static NativeLua.LuaDLL;

namespace PlumeGame;

// What the game holds at this moment: figures that must not grow while somebody plays on.
partial class ConsoleCommands
{
    /// <summary>Each line has a name and a number. What nobody uses any more is collected first.</summary>
    [ConsoleMethod("counts", "Counts the memory, objects, assets, sounds and Lua values that the game holds")]
    public static string Count()
    {
        int luaValues = 0, luaKilobytes = 0;
        if (LuaTasker.GetLuaMainThread() is var L and not 0)
        {
            lua_gc(L, LUA_GCCOLLECT, 0);
            luaKilobytes = lua_gc(L, LUA_GCCOUNT, 0);
            luaValues = (int)lua_rawlen(L, LUA_REGISTRYINDEX);
        }
        GC.Collect();
        AudioSource[] sounds = EngineObject.FindObjectsOfType<AudioSource>(inactive: true);
        (string Name, long Count)[] counts =
        [
            ("heap kilobytes", GC.GetTotalMemory(forceFullCollection: true) / 1024),
            ("objects", EngineObject.FindObjectsOfType<Transform>(inactive: true).Length),
            ("pooled objects", PoolManager.Pools.Values.Sum(static pool => pool.TotalInstanceCount)),
            ("bundles", AssetBundle.All.Length),
            ("assets", AssetMemoryRecordsManager.sharedInstance?.loadedAssets.Count ?? 0),
            ("sounds", sounds.Count(static sound => sound.isPlaying)),
            ("sound sources", sounds.Length),
            ("Lua kilobytes", luaKilobytes),
            ("Lua references", luaValues),
        ];
        return string.Join('\n', counts.Select(static count => $"{count.Name} {count.Count}"));
    }
}
