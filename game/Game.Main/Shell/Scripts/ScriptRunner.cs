using System;
using DBConfig;
using Engine;
using GOActions;
using Morvek.Base;
using NativeLua;
using PlumeGame;
using static NativeLua.LuaDLL;

namespace PlumeLua;

/// <summary>What the scripts of the game can use, and their step in each frame. The launcher calls it with every new Lua state.</summary>
public static class ScriptRunner
{
    /// <summary>Runs the file, and its function "main" on a thread of its own, whose id it gives.</summary>
    static readonly lua_CFunction s_startScript = static L =>
    {
        int id = 0;
        bool hasBegun = false;
        string name = luaL_checkstring(L, 1)!;
        LuaTasker.RunFile(name, ref id, preCall: (_, _) =>
        {
            hasBegun = true;
            return 0;
        });
        if (!hasBegun) ULogFile.Shared.instance.LogError("The script '{0}' does nothing: it has not come to a function 'main'.", name);
        lua_pushinteger(L, id);
        return 1;
    };

    /// <summary>What scripts can bind besides the engine's objects, the tables and the game's own module.</summary>
    static readonly Type[] s_types = [typeof(PlayerPrefs), typeof(Words), typeof(GOA_PlaySFX), typeof(GOA_PlayAnimation)];

    static double s_milliseconds;

    public static void Initialize()
    {
        LuaTinker.AllowTypes(typeof(ScriptRunner).Assembly);
        LuaTinker.AllowTypes(typeof(Texts).Assembly);
        foreach (Type type in s_types) LuaTinker.AllowType(type);
        LuaTasker.RegisterHostFunction("StartScript", s_startScript);
    }

    public static void Uninitialize() => s_milliseconds = 0;

    /// <summary>Scripts count in whole milliseconds; the rest of one counts in the next frame.</summary>
    internal static void Step()
    {
        s_milliseconds += Time.deltaTime * 1000.0;
        int whole = (int)s_milliseconds;
        s_milliseconds -= whole;
        LuaTasker.Run(whole);
    }
}
