/*
 * Runs the Lua code that begins a session: a bootstrap chunk built from a template, then
 * Startup.lua if it is found. Startup takes the state from LuaTasker and hands it to both steps,
 * which share its stack. Lua errors are reported within the steps, while a C# exception skips what
 * remains of them and is logged by Startup.
 */
using System;
using Engine;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaStartup
{
    const string StartupFile = "Startup.lua";

    /// <summary>
    /// string.Format fills {0}, so a literal brace added here must be doubled. With the root /a,
    /// Lua searches /a/?.lua before its former path.
    /// </summary>
    const string BootstrapLines = """

        package.path = '{0}/?.lua;'..package.path
        print( 'LUA_VERSION = ' .. _VERSION )
        print( 'package.path = ' .. string.gsub( package.path, ';', '\n' ) .. '\n' )
        DatabaseTool = require 'DatabaseTool'
        assert( DatabaseTool, 'DatabaseTool load failed!' )
        """;

    static void Startup()
    {
        Debug.Log("NativeLua.LuaStartup");
        // Must precede LuaTasker.Initialize, which calls the hooks while it makes the state.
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
            ULogFile.sharedInstance.LogError(e.ToString());
        }
        ULogFile.sharedInstance.Log(LuaTinker.DumpStack(L, false));
        ULogFile.sharedInstance.Log("LuaStartup end, stack size = {0}", lua_gettop(L));
        // Handlers and, through LUA_MULTRET, the chunks' results pile up until here, after the
        // dump has shown them.
        lua_settop(L, 0);
    }

    /// <summary>Whatever fails here, the first script still gets its turn.</summary>
    static void RunBootstrap(nint L)
    {
        // Lua's own search checks nothing, so it is kept out of the copy.
        string chunk = string.Format(BootstrapLines.ReplaceLineEndings("\r\n"), StringUtils.EncodeEscape(LuaTinker.INSTALLED_ROOT));
        LuaTinker.Print("NativeLua[{0}].LuaStartup DoString: {1}", "Morvek_NativeLua", chunk);
        int handler = PushHandler(L);
        if (luaL_loadstring(L, chunk) != LUA_OK) LuaTinker.ReportCompileError(L);
        else lua_pcall(L, 0, LUA_MULTRET, handler);
    }

    static void RunFirstScript(nint L)
    {
        if (!ScriptFile.Find(StartupFile, out ScriptFile file, isMandatory: false))
        {
            if (ProjectPath.IsMainProject() && UDebug.enabled) ULogFile.sharedInstance.Log("NativeLua.LuaStartup '{0}' not found!", StartupFile);
            return;
        }
        string source = file.InPackage ? "Buffer" : "File";
        LuaTinker.Print("NativeLua.LuaStartup Do{0}: {1}", source, file.Path);
        int handler = PushHandler(L);
        int result = file.Load(L);
        if (result != LUA_OK)
        {
            LuaTinker.ReportCompileError(L);
            LuaTinker.Print("NativeLua.LuaStartup Load{0} result: {1}", source, result);
            return;
        }
        result = lua_pcall(L, 0, LUA_MULTRET, handler);
        if (result != LUA_OK) LuaTinker.Print("NativeLua.LuaStartup Do{0} result: {1}", source, result);
    }

    /// <summary>
    /// Call it before loading, as lua_pcall wants the chunk on top. The index counts from the
    /// bottom and so stays valid: on an empty stack the handler is 1, the chunk 2.
    /// </summary>
    static int PushHandler(nint L)
    {
        lua_pushcfunction(L, LuaTinker.ReportRunTimeError);
        return lua_gettop(L);
    }
}
