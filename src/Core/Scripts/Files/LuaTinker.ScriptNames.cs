using System;
using System.IO;
using System.Text;
using Morvek.Base;
using Morvek.Core;

namespace NativeLua;

// A script is asked for by its name alone; whether its source or its compiled form is there, loose or in the data package, is found here.
partial class LuaTinker
{
    const string SourceExtension = ".lua", CompiledExtension = ".luac";

    /// <summary>Off for good as soon as the native test denies a file that exists.</summary>
    static bool _useNativeFileCheck = true;

    public static bool FileReadable(string filename, string? root = null) =>
        GetFullPath(filename, root) is { Length: > 0 } path && File.Exists(path);

    public static bool FileReadable(StringBuilder filename, string? root = null)
    {
        string path = GetFullPath(filename.ToString(), root);
        if (path == "") return false;
        if (_useNativeFileCheck && NativeAPI.IsFile(path)) return true;
        if (!File.Exists(path)) return false;
        if (_useNativeFileCheck) ULogFile.sharedInstance.Log("NativeAPI.IsFile API is broken!");
        _useNativeFileCheck = false;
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
        string found = FixName(fileName, out fromBin, root, static (name, root) => FileReadable(name, root), out string last);
        if (found == "" && fileIsMandatory && !StreamingAssetsLoader.IsPackageLoaded())
        {
            ULogFile.sharedInstance.Log("LuaTinker.FixSourceFileName( '{0}' ) failed.\nLua ROOT: '{1}'\nFull Path: '{2}'",
                fileName, string.IsNullOrEmpty(root) ? ROOT : root, GetFullPath(last, root));
        }
        return found;
    }

    /// <summary>The same for the packages.</summary>
    public static string FixSourcePackageFileName(string fileName, out bool fromBin, string? root = null, bool fileIsMandatory = false)
    {
        if (GetLocalPath(fileName, root) == "") return Refuse(out fromBin);
        string found = FixName(fileName, out fromBin, root, static (name, root) => PackageFileReadable(name, root), out string last);
        if (found == "" && fileIsMandatory)
        {
            ULogFile.sharedInstance.Log("LuaTinker.FixSourcePackageFileName( '{0}' ) failed.\nLua LOCAL_ROOT: '{1}'\nFull Path: '{2}'",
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
