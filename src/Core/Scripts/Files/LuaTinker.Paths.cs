using System.IO;
using System.Text;
using Morvek.Base;

namespace NativeLua;

// Scripts name files, so no name may lead out of the root.
partial class LuaTinker
{
    /// <summary>The loose files of scripts.</summary>
    public static string ROOT => ProjectPath.LUAFILE_LUA_ROOT;

    /// <summary>The same as they were installed. On a phone they lie in the package.</summary>
    public static string INSTALLED_ROOT => ProjectPath.LUAFILE_LUA_INSTALLED_ROOT;

    /// <summary>The scripts inside the data package.</summary>
    public static string LOCAL_ROOT => ProjectPath.LUAFILE_LUA_LOCAL_ROOT;

    /// <summary>Below the root for loose files, or the one given; "" for a name that leads out of it, which is logged.</summary>
    public static string GetFullPath(string filename, string? root = null, bool debugCheckLetterCase = false) =>
        Below(string.IsNullOrEmpty(root) ? ROOT : root, filename);

    /// <summary>The same inside the data package.</summary>
    public static string GetLocalPath(string filename, string? root = null) => Below(string.IsNullOrEmpty(root) ? LOCAL_ROOT : root, filename);

    /// <summary>Puts the root in front of the text.</summary>
    public static StringBuilder GetFullPath(StringBuilder filename, string? root = null, bool debugCheckLetterCase = false) =>
        filename.Insert(0, '/').Insert(0, string.IsNullOrEmpty(root) ? ROOT : root);

    /// <inheritdoc cref="GetFullPath(StringBuilder, string, bool)"/>
    public static StringBuilder GetLocalPath(StringBuilder filename, string? root = null) =>
        GetFullPath(filename, string.IsNullOrEmpty(root) ? LOCAL_ROOT : root);

    static string Below(string root, string filename)
    {
        string name = filename.Replace('\\', '/');
        if (FileUtils.StaysBelow(name) && !name.Contains(':')) return Path.Combine(root, name).Replace('\\', '/');
        LogError("Script file '{0}' is refused: it lies outside of '{1}'.", filename, root);
        return "";
    }
}
