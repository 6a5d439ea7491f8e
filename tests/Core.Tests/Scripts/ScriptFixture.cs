/*
 * Gives each test a fresh scheduler with a note function, and clears up after it. The constructor
 * sets the global switches and then calls Start, which derived classes extend to register
 * functions of their own. Scripts go in through Run, Eval or files made by Write; results come out
 * through TakeNotes and TakeErrors, which a test reads after running the scheduler as far as it
 * needs.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

/// <summary>Loose files of scripts, the scheduler's state, and what scripts and the log say meanwhile.</summary>
public abstract class ScriptFixture : IDisposable
{
    static readonly List<string> s_notes = [];
    protected static readonly lua_CFunction s_note = static L =>
    {
        // luaL_tolstring pushes each text it makes, but the number of arguments is read once
        // beforehand, so the growing stack does not lengthen the loop. A call without arguments
        // adds an empty note.
        s_notes.Add(string.Join(' ', Enumerable.Range(1, lua_gettop(L)).Select(i => luaL_tolstring(L, i, out _))));
        return 0;
    };

    readonly LogNotes _log = new();

    protected ScriptFixture()
    {
        ProjectPath.isDownloaderApp = true;
        ScriptFile.IsSigned = static (_, _) => true;
        s_notes.Clear();
        // Overrides run before the body of a derived constructor and must not rely on it.
        Start();
    }

    protected virtual void Start()
    {
        LuaTasker.Initialize();
        LuaTasker.RegisterHostFunction("note", s_note);
    }

    /// <summary>
    /// Asked anew each time, because a restart replaces the state and an old pointer must not be
    /// used again.
    /// </summary>
    protected static nint L => LuaTasker.GetLuaMainThread();

    /// <summary>The errors since the last call.</summary>
    protected string[] TakeErrors() => _log.TakeErrors();

    /// <summary>What scripts noted since the last call.</summary>
    protected static string TakeNotes()
    {
        // Calls are parted by a bar, arguments by a space: note('a', 1) note('b') gives "a 1|b".
        string notes = string.Join('|', s_notes);
        s_notes.Clear();
        return notes;
    }

    protected static void Write(string name, string content) => Write(name, System.Text.Encoding.UTF8.GetBytes(content));

    /// <summary>Below the folder of the game's data.</summary>
    protected static void Write(string name, byte[] content)
    {
        string path = Path.Combine(ProjectPath.writableStreamingAssets, name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, content);
    }

    /// <summary>Starts the script on a thread of its own.</summary>
    protected static LuaTasker.ResultCode Run(string source, EnvType envType = EnvType.Default)
    {
        int id = 0;
        return LuaTasker.RunString(source, ref id, envType: envType);
    }

    protected static string Eval(string expression)
    {
        // Runs directly on the main thread, not as a scheduled script. Since tostring uses only
        // its first argument, further values of the expression are lost.
        if (luaL_dostring(L, "return tostring(" + expression + ")") != LUA_OK) Assert.Fail(lua_tostring(L, -1));
        string text = lua_tostring(L, -1);
        lua_pop(L, 1);
        return text;
    }

    public virtual void Dispose()
    {
        LuaTasker.Uninitialize();
        _log.Dispose();
        ProjectPath.isDownloaderApp = false;
        ScriptFile.IsSigned = SignedDigests.IsTrusted;
        if (Directory.Exists(ProjectPath.writableStreamingAssets)) Directory.Delete(ProjectPath.writableStreamingAssets, true);
    }
}
