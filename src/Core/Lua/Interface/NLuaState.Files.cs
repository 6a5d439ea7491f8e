using System.IO;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

unsafe partial struct NLuaState
{
    /// <summary>
    /// Compiles a loose script, or else that of the data package. LUA_ERRFILE with nothing pushed: there is neither, or it is empty.
    /// </summary>
    public readonly ThreadStatus L_LoadFile(string file)
    {
        string full = LuaTinker.GetFullPath(file);
        if (File.Exists(full)) return (ThreadStatus)luaL_loadfile(L, full);

        string local = full == "" ? "" : LuaTinker.GetLocalPath(file);
        if (local == "" || !StreamingAssetsLoader.PackageFileExists(local)) return ThreadStatus.LUA_ERRFILE;
        (int length, nint block) memory = default;
        try
        {
            memory = StreamingAssetsLoader.ReadMemoryFromStream(StreamingAssetsLoader.OpenPackageFileStream(local, out long size), size, true);
            return memory.length < 1 ? ThreadStatus.LUA_ERRFILE
                : (ThreadStatus)luaL_loadbufferx(L, (byte*)memory.block, (nuint)memory.length, local, "bt");
        }
        finally
        {
            if (memory.block != 0) StreamingAssetsLoader.FreeMemory(ref memory);
        }
    }
}
