using System;
using System.IO;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>A script that was found: as a loose file, or else in the installed package or the data package.</summary>
readonly record struct ScriptFile(string Name, string Path, bool InPackage)
{
    /// <summary>Whether the makers of the game have signed this content under this name: updates come over lines that others can write to.</summary>
    internal static Func<string, ReadOnlySpan<byte>, bool> IsSigned = SignedDigests.IsTrusted;

    /// <summary>
    /// The copy that updates write counts first, then what was installed, then the data package. False: there is no such file, or the name leads out of
    /// the root.
    /// </summary>
    internal static bool Find(
        string name, out ScriptFile file, string? root = null, string? localRoot = null, string? installedRoot = null, bool isMandatory = true)
    {
        installedRoot ??= root == null ? ScriptPaths.INSTALLED_ROOT : null;
        root ??= ScriptPaths.ROOT;
        if (FindLoose(name, root, out file) || installedRoot != null && installedRoot != root && FindLoose(name, installedRoot, out file)) return true;
        string found = ScriptPaths.FixSourcePackageFileName(name, out _, localRoot, isMandatory);
        if (found == "") return false;
        file = new ScriptFile(found, ScriptPaths.GetLocalPath(found, localRoot), true);
        return true;
    }

    static bool FindLoose(string name, string root, out ScriptFile file)
    {
        file = default;
        string found = ScriptPaths.FixSourceFileName(name, out bool isCompiled, root);
        if (found == "") return false;
        file = new ScriptFile(found, ScriptPaths.GetFullPath(found, root), false);
        if (!ProjectPath.IsInCopy(file.Path)) return true;
        if (!File.Exists(file.Path)) return false;
        if (IsSigned(StringUtils.MakeRelativePath(ProjectPath.persistentDataPath_StreamingAssets, file.Path), File.ReadAllBytes(file.Path))) return true;
        ULogFile.Shared.instance.LogWarning("'{0}' is not on the signed list; it is passed by.", file.Path);
        // Source text beside a compiled script must not keep that one from running.
        return !isCompiled && FindLoose(found + "c", root, out file);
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
            if (length > 0) return luaL_loadbufferx(L, bytes!, length, "@" + Path, "bt");
            lua_pushstring(L, $"'{Path}' in the package is empty or cannot be read");
            return LUA_ERRFILE;
        }
        finally
        {
            BlockPool<byte>.sharedInstance.Free(ref bytes);
        }
    }

    /// <summary>Finds the script and pushes its compiled chunk, or a message of what went wrong.</summary>
    internal static int Load(nint L, string name, string? mode, out ScriptFile file)
    {
        if (Find(name, out file)) return file.Load(L, mode);
        lua_pushstring(L, $"there is no script '{name}'");
        return LUA_ERRFILE;
    }
}
