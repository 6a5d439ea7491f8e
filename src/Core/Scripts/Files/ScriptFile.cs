using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>A script that was found: as a loose file, or else in the installed package or the data package.</summary>
readonly record struct ScriptFile(string Name, string Path, bool InPackage)
{
    /// <summary>Loose files count before those of the package. False: there is neither, or the name leads out of the root.</summary>
    internal static bool Find(string name, out ScriptFile file, string? root = null, string? localRoot = null, bool isMandatory = true)
    {
        file = default;
        string found = LuaTinker.FixSourceFileName(name, out _, root);
        if (found != "")
        {
            file = new ScriptFile(found, LuaTinker.GetFullPath(found, root), false);
            return true;
        }
        found = LuaTinker.FixSourcePackageFileName(name, out _, localRoot, isMandatory);
        if (found == "") return false;
        file = new ScriptFile(found, LuaTinker.GetLocalPath(found, localRoot), true);
        return true;
    }

    /// <summary>Pushes the compiled chunk, or the message of what went wrong.</summary>
    internal int Load(nint L, string? mode = null)
    {
        if (InPackage) return LoadFromPackage(L);
        FileUtils.SendFileLoadEvent(Path);
        return luaL_loadfilex(L, Path, mode);
    }

    int LoadFromPackage(nint L)
    {
        bool isInstalled = true;
        (int length, byte[]? bytes) = StreamingAssetsLoader.LoadBytes(Path, ref isInstalled, useBytesPool: true, fileIsMandatory: false);
        try
        {
            if (length > 0) return luaL_loadbufferx(L, bytes!, length, Path, "bt");
            lua_pushstring(L, $"'{Path}' in the package is empty or cannot be read");
            return LUA_ERRFILE;
        }
        finally
        {
            BlockPool<byte>.sharedInstance.Free(ref bytes);
        }
    }

    /// <summary>Finds and compiles. Without such a file the message says so.</summary>
    internal static int Load(nint L, string name, string? mode, out ScriptFile file)
    {
        if (Find(name, out file)) return file.Load(L, mode);
        lua_pushstring(L, $"there is no script '{name}'");
        return LUA_ERRFILE;
    }
}
