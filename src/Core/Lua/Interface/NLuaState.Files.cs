using System.IO;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial struct NLuaState
{
    /// <summary>
    /// Compiles a loose script, or else that of the installed package or the data package. LUA_ERRFILE with nothing pushed: there is none, or it is empty.
    /// </summary>
    public readonly ThreadStatus L_LoadFile(string file)
    {
        string full = LuaTinker.GetFullPath(file);
        if (File.Exists(full)) return (ThreadStatus)luaL_loadfile(L, full);
        if (full == "" || !LuaTinker.PackageFileReadable(file)) return ThreadStatus.LUA_ERRFILE;

        int top = lua_gettop(L);
        var status = (ThreadStatus)new ScriptFile(file, LuaTinker.GetLocalPath(file), InPackage: true).Load(L);
        if (status == ThreadStatus.LUA_ERRFILE) lua_settop(L, top);
        return status;
    }
}
