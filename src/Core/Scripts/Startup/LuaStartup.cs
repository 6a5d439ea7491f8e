using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>
/// Brings the scripts up and down: the Lua state with its libraries, then the game's first script. A start-up class of the game
/// derives from it, to install its hooks beforehand. Main thread only.
/// </summary>
public class LuaStartup
{
    const string StartupFile = "Startup.lua";

    const string BootstrapLines = """

        package.path = '{0}/?.lua;'..package.path
        print( 'LUA_VERSION = ' .. _VERSION )
        print( 'package.path = ' .. string.gsub( package.path, ';', '\n' ) .. '\n' )
        DatabaseTool = require 'DatabaseTool'
        assert( DatabaseTool, 'DatabaseTool load failed!' )
        """;

    static readonly LuaTinker.Hooks.ReadObject s_readDictionary = ReadDictionary;

    /// <summary>What every new state gets after the hooks of the game.</summary>
    static readonly Action<nint> s_prepareState = static _ =>
    {
        LuaDatabase.Open();
        CacheEngineTypes();
        // Behind the rules that the game has added.
        if (!LuaTinker.Hooks.FP_ReadObject.Contains(s_readDictionary)) LuaTinker.Hooks.FP_ReadObject.Add(s_readDictionary);
    };

    static bool s_isInitialized;

    public static void Initialize()
    {
        if (s_isInitialized) return;
        s_isInitialized = true;
        Startup();
    }

    static void Startup()
    {
        Debug.Log("NativeLua.LuaStartup");
        InstallHook();
        LuaTasker.Initialize();
        nint L = LuaTasker.GetLuaMainThread();
        if (L == 0) return;
        try
        {
            RunBootstrap(L);
            RunFirstScript(L);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogError(e.ToString());
        }
        ULogFile.Shared.instance.Log(LuaDiagnostics.DumpStack(L, false));
        ULogFile.Shared.instance.Log("LuaStartup end, stack size = {0}", lua_gettop(L));
        lua_settop(L, 0);
    }

    /// <summary>Whatever fails here, the first script still gets its turn.</summary>
    static void RunBootstrap(nint L)
    {
        // Lua's own search asks for no signature, so it gets the installed scripts only, and not those that updates have written.
        string chunk = string.Format(BootstrapLines.ReplaceLineEndings("\r\n"), StringUtils.EncodeEscape(ScriptPaths.INSTALLED_ROOT));
        LuaTinker.Print("NativeLua[{0}].LuaStartup DoString: {1}", "Morvek_NativeLua", chunk);
        int handler = PushHandler(L);
        if (luaL_loadstring(L, chunk) != LUA_OK) LuaErrors.ReportCompileError(L);
        else lua_pcall(L, 0, LUA_MULTRET, handler);
    }

    static void RunFirstScript(nint L)
    {
        if (!ScriptFile.Find(StartupFile, out ScriptFile file, isMandatory: false))
        {
            if (ProjectPath.IsMainProject() && UDebug.enabled) ULogFile.Shared.instance.Log("NativeLua.LuaStartup '{0}' not found!", StartupFile);
            return;
        }
        string source = file.InPackage ? "Buffer" : "File";
        LuaTinker.Print("NativeLua.LuaStartup Do{0}: {1}", source, file.Path);
        int handler = PushHandler(L);
        int result = file.Load(L);
        if (result != LUA_OK)
        {
            LuaErrors.ReportCompileError(L);
            LuaTinker.Print("NativeLua.LuaStartup Load{0} result: {1}", source, result);
            return;
        }
        result = lua_pcall(L, 0, LUA_MULTRET, handler);
        if (result != LUA_OK) LuaTinker.Print("NativeLua.LuaStartup Do{0} result: {1}", source, result);
    }

    static int PushHandler(nint L)
    {
        lua_pushcfunction(L, LuaErrors.ReportRunTimeError);
        return lua_gettop(L);
    }

    /// <summary>Starts again when the state or its database is gone.</summary>
    public static void Ensure()
    {
        if (!LuaTasker.hasInitialized || LuaDatabase.sharedInstance == null) ReInitialize();
    }

    /// <summary>A new state, for scripts that have changed.</summary>
    public static void ReInitialize()
    {
        s_isInitialized = true;
        Close();
        if (LuaTasker.hasInitialized) return;   // by a script, at its exit
        Startup();
        LuaBehaviour.ReloadAll();
    }

    public static void Uninitialize()
    {
        if (!s_isInitialized) return;
        s_isInitialized = false;
        Close();
    }

    /// <summary>Closes what lives in the Lua state, then the state.</summary>
    static void Close()
    {
        LuaBehaviour.CloseAll();
        SourceCache.Close();
        LuaDatabase.Close();
        LuaTasker.Uninitialize();
    }

    /// <summary>Enters the hook once, behind those of the game, however often the scripts start again.</summary>
    static void InstallHook()
    {
        LuaInitHook.onLuaInit -= s_prepareState;
        LuaInitHook.onLuaInit += s_prepareState;
    }

    /// <summary>What scripts use most is then found without a search.</summary>
    static void CacheEngineTypes()
    {
        TypeHelper.CacheType<EngineObject>(false);
        TypeHelper.CacheType<Transform>(true);
        TypeHelper.CacheType<GameObject>(true);
        TypeHelper.CacheType<Component>(true);
        TypeHelper.CacheType<Behaviour>(true);
        TypeHelper.CacheType<Vector2>(true);
        TypeHelper.CacheType<Vector3>(true);
        TypeHelper.CacheType<Vector4>(true);
        TypeHelper.CacheType<Quaternion>(true);
        TypeHelper.CacheType<Camera>(true);
    }

    /// <summary>Lets scripts give a table where a method wants a dictionary. What the dictionary cannot hold is left out.</summary>
    static (bool, object?) ReadDictionary(nint L, int index, int luaType, Type? type)
    {
        if (luaType != LUA_TTABLE) return default;
        if (type == typeof(Dictionary<string, string>)) return (true, ReadFields(L, index, ReadText));
        if (type == typeof(Dictionary<string, object>)) return (true, ReadFields(L, index, ReadValue));
        return default;
    }

    static Dictionary<string, T> ReadFields<T>(nint L, int index, Func<nint, T?> read) where T : class
    {
        var fields = new Dictionary<string, T>();
        lua_checkstack(L, 1);
        lua_pushvalue(L, index);
        LuaDatabase.LuaTable_sForEach(L, (L, key) =>
        {
            if (read(L) is { } value) fields[key] = value;
        });
        return fields;
    }

    static string? ReadText(nint L) => lua_tostring(L, -1) is { Length: > 0 } text ? text : null;

    static object? ReadValue(nint L) => lua_type(L, -1) switch
    {
        LUA_TBOOLEAN => lua_toboolean(L, -1),
        LUA_TNUMBER => lua_tonumber(L, -1),
        LUA_TSTRING => lua_tostring(L, -1),
        _ => null,
    };
}
