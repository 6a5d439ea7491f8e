using System;
using System.IO;
using System.Text;
using Morvek.Base;
using Morvek.Core;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>
/// Where scripts lie. One is asked for by its name alone; whether its source or its compiled form is there, loose or in a package, is found here.
/// Scripts name files too, so no name may lead out of the root.
/// </summary>
static class ScriptPaths
{
    internal const string SourceExtension = ".lua", CompiledExtension = ".luac";

    /// <summary>Off for good as soon as the native test denies a file that exists.</summary>
    static bool s_useNativeFileCheck = true;

    /// <summary>The loose files of scripts.</summary>
    public static string ROOT => ProjectPath.LUAFILE_LUA_ROOT;

    /// <summary>The same as they were installed. On a phone they lie in the package.</summary>
    public static string INSTALLED_ROOT => ProjectPath.LUAFILE_LUA_INSTALLED_ROOT;

    /// <summary>The scripts inside the data package.</summary>
    public static string LOCAL_ROOT => ProjectPath.LUAFILE_LUA_LOCAL_ROOT;

    /// <summary>
    /// The full path of a script below the root that is given, else below that of the loose files; "" for a name that leads out of it, which is
    /// logged.
    /// </summary>
    public static string GetFullPath(string filename, string? root = null) =>
        Below(string.IsNullOrEmpty(root) ? ROOT : root, filename);

    /// <summary>The same inside the data package.</summary>
    public static string GetLocalPath(string filename, string? root = null) => Below(string.IsNullOrEmpty(root) ? LOCAL_ROOT : root, filename);

    static string Below(string root, string filename)
    {
        string name = filename.Replace('\\', '/');
        if (FileUtils.StaysBelow(name) && !name.Contains(':')) return Path.Combine(root, name).Replace('\\', '/');
        LogError("Script file '{0}' is refused: it lies outside of '{1}'.", filename, root);
        return "";
    }

    public static bool FileReadable(string filename, string? root = null) =>
        GetFullPath(filename, root) is { Length: > 0 } path && File.Exists(path);

    public static bool FileReadable(StringBuilder filename, string? root = null)
    {
        string path = GetFullPath(filename.ToString(), root);
        if (path == "") return false;
        if (s_useNativeFileCheck && NativeAPI.IsFile(path)) return true;
        if (!File.Exists(path)) return false;
        if (s_useNativeFileCheck) ULogFile.Shared.instance.Log("NativeAPI.IsFile API is broken!");
        s_useNativeFileCheck = false;
        return true;
    }

    /// <summary>In the installed package or in the data package.</summary>
    public static bool PackageFileReadable(string filename, string? root = null) =>
        GetLocalPath(filename, root) is { Length: > 0 } path
        && (StreamingAssetsLoader.InstalledPackageHas(path) || StreamingAssetsLoader.PackageFileExists(path));

    public static bool PackageFileReadable(StringBuilder filename, string? root = null) => PackageFileReadable(filename.ToString(), root);

    /// <summary>
    /// The name of the loose file for a script, or "". While the console log is on the source counts before the compiled form.
    /// </summary>
    public static string FixSourceFileName(string fileName, out bool fromBin, string? root = null, bool fileIsMandatory = false)
    {
        if (GetFullPath(fileName, root) == "") return Refuse(out fromBin);
        string found = FixName(fileName, out fromBin, root, static (name, root) => FileReadable(name, root) || Respell(name, root), out string last);
        if (found == "" && fileIsMandatory && !StreamingAssetsLoader.IsPackageLoaded())
        {
            ULogFile.Shared.instance.Log("LuaTinker.FixSourceFileName( '{0}' ) failed.\nLua ROOT: '{1}'\nFull Path: '{2}'",
                fileName, string.IsNullOrEmpty(root) ? ROOT : root, GetFullPath(last, root));
        }
        return found;
    }

    /// <summary>Packages find a script whatever capitals its name is written with. So does this, and corrects the name.</summary>
    static bool Respell(StringBuilder name, string? root)
    {
        string folder = string.IsNullOrEmpty(root) ? ROOT : root;
        if (FileUtils.FindFile(folder, name.ToString()) is not { } path) return false;
        name.Clear().Append(Path.GetRelativePath(folder, path));
        return true;
    }

    /// <summary>The same for the packages.</summary>
    public static string FixSourcePackageFileName(string fileName, out bool fromBin, string? root = null, bool fileIsMandatory = false)
    {
        if (GetLocalPath(fileName, root) == "") return Refuse(out fromBin);
        string found = FixName(fileName, out fromBin, root, static (name, root) => PackageFileReadable(name, root), out string last);
        if (found == "" && fileIsMandatory)
        {
            ULogFile.Shared.instance.Log("LuaTinker.FixSourcePackageFileName( '{0}' ) failed.\nLua LOCAL_ROOT: '{1}'\nFull Path: '{2}'",
                fileName, string.IsNullOrEmpty(root) ? LOCAL_ROOT : root, GetLocalPath(last, root));
        }
        return found;
    }

    static string Refuse(out bool fromBin)
    {
        fromBin = false;
        return "";
    }

    static string FixName(string fileName, out bool fromBin, string? root, Func<StringBuilder, string?, bool> readable, out string last)
    {
        last = fileName;
        fromBin = true;
        if (fileName.EndsWith(CompiledExtension, StringComparison.OrdinalIgnoreCase)) return fileName;

        StringBuilder? name = StringBuilderPool.Alloc();
        try
        {
            int dot = fileName.LastIndexOf('.');
            name.Append(fileName, 0, dot > fileName.LastIndexOfAny(['/', '\\']) ? dot : fileName.Length);
            int length = name.Length;
            fromBin = !UDebug.enabled;
            for (int i = 0; i < 2; i++, fromBin = !fromBin)
            {
                name.Length = length;
                name.Append(fromBin ? CompiledExtension : SourceExtension);
                if (readable(name, root)) return name.ToString();
            }
            last = name.ToString();
            return "";
        }
        finally
        {
            StringBuilderPool.Free(ref name);
        }
    }
}
