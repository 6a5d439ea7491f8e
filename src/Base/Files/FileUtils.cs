using System;
using System.IO;
using System.Text;
using Engine;

namespace Morvek.Base;

/// <summary>Folders and files of the device. Paths may be written with '/' and '\'; those that come out have '/'. Any thread.</summary>
public static partial class FileUtils
{
    /// <summary>Makes every missing folder of a path; false, with a note in the log, when that fails.</summary>
    /// <param name="pathIsFileName">Whether the path ends with the name of a file. If nothing is said, a name with an extension is one.</param>
    public static bool CreateDirectory(string path, bool? pathIsFileName = null)
    {
        try
        {
            string[] names = path.Split(StringUtils.Path_Separators, StringSplitOptions.RemoveEmptyEntries);
            if (names.Length == 0) throw new ArgumentException($"'{path}' names no folder.");
            bool hasFile = path[^1] is not ('/' or '\\') && (pathIsFileName ?? Path.HasExtension(names[^1]));
            string folder = string.Join('/', names, 0, hasFile ? names.Length - 1 : names.Length);
            if (folder != "") Directory.CreateDirectory(path[0] == '/' ? "/" + folder : folder);
            return true;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    /// <summary>False when there is no such folder. A file that exists at the destination is never replaced: it ends the copying.</summary>
    public static bool CopyDirectory(string sourceDirName, string destDirName, bool copySubDirs)
    {
        if (!Directory.Exists(sourceDirName)) return false;
        // Listed first: the destination may lie inside.
        SearchOption depth = copySubDirs ? SearchOption.AllDirectories : SearchOption.TopDirectoryOnly;
        string[] files = Directory.GetFiles(sourceDirName, "*", depth), subfolders = copySubDirs ? Directory.GetDirectories(sourceDirName, "*", depth) : [];
        Directory.CreateDirectory(destDirName);
        foreach (string folder in subfolders) Directory.CreateDirectory(Place(folder));
        using var copies = new NewFiles();
        try
        {
            foreach (string file in files)
            {
                copies.Add(Place(file), overwrite: false, unfinished => File.Copy(file, unfinished));
                if (copies.IsFull) copies.Finish();
            }
        }
        finally
        {
            copies.Finish();
        }
        return true;

        string Place(string path) => Path.Combine(destDirName, Path.GetRelativePath(sourceDirName, path));
    }

    /// <summary>Whether the path, put behind that of a folder, leads to a place below it.</summary>
    public static bool StaysBelow(string path) => !Path.IsPathRooted(path) && Array.IndexOf(path.Split(StringUtils.Path_Separators), "..") < 0;

    /// <summary>
    /// The full path of what a stranger names below a folder; null when it is the folder itself or lies elsewhere. A link on the way counts as
    /// elsewhere, wherever it leads.
    /// </summary>
    public static string? FindPlaceBelow(string folder, string path)
    {
        path = path.Replace('\\', '/');
        if (path == "" || Path.IsPathRooted(path)) return null;
        string root = Path.GetFullPath(folder).TrimEnd('/') + '/', full = Path.GetFullPath(path, root);
        if (full.Length <= root.Length || !full.StartsWith(root, StringComparison.Ordinal)) return null;
        for (string? part = full; part.Length >= root.Length; part = Path.GetDirectoryName(part)!)
        {
            if (new FileInfo(part).LinkTarget != null) return null;
        }
        return full;
    }

    /// <summary>Null, with a note in the log, when the file cannot be read.</summary>
    public static Stream? OpenFile(string fullPath)
    {
        try
        {
            return new FileStream(fullPath, FileMode.Open, FileAccess.Read, FileShare.Read);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return null;
        }
    }

    /// <summary>Only systems that ignore the case of letters need the check.</summary>
    public static void DebugCheckFilePathLetterCase(string fullPath) { }
    public static void DebugCheckFilePathLetterCase(StringBuilder fullPath) { }

    /// <summary>Gives the file its name when it is whole: a program that ends in between, or a power cut, leaves the old file, or none.</summary>
    public static void MakeFile(string path, bool overwrite, Action<string> write)
    {
        // A second game may run in the same folder and write the same file.
        string unfinished = $"{path}.{Path.GetRandomFileName()}.unfinished";
        try
        {
            write(unfinished);
            using (var file = File.OpenHandle(unfinished)) RandomAccess.FlushToDisk(file);
            File.Move(unfinished, path, overwrite);
        }
        finally
        {
            File.Delete(unfinished);
        }
    }
}
