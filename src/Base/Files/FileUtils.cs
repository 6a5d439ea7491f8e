using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Enumeration;
using System.Linq;
using System.Runtime.InteropServices;
using System.Text;
using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>Folders and files of the device. Paths may be written with '/' and '\'; those that come out have '/'. Any thread.</summary>
public static partial class FileUtils
{
    static int s_fileLoadEventDisable;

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
        List<string> files = [], subfolders = [];
        WalkTree(sourceDirName, new FileScanner(files, null, null, copySubDirs), false);
        if (copySubDirs) WalkTree(sourceDirName, new DirectoryScanner(subfolders, null, true), false);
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

    /// <summary>
    /// The file of this path below a folder; null when there is none. Large and small letters are the same, as they are in the installed package, but the
    /// file that is written exactly so comes first.
    /// </summary>
    public static string? FindFile(string folder, string path)
    {
        string exact = StringUtils.CombinePath(folder, path).Replace('\\', '/');
        return File.Exists(exact) ? exact : FindFile(folder, path.Split(StringUtils.Path_Separators, StringSplitOptions.RemoveEmptyEntries));
    }

    static readonly EnumerationOptions s_allEntries = new() { AttributesToSkip = 0 };

    /// <summary>Several folders can have the name, each in other capitals, and each with some of the files.</summary>
    static string? FindFile(string folder, ReadOnlySpan<string> names)
    {
        if (names.IsEmpty) return File.Exists(folder) ? folder : null;
        if (!Directory.Exists(folder)) return null;
        string name = names[0];
        var entries = new FileSystemEnumerable<string>(folder, static (ref entry) => entry.FileName.ToString(), s_allEntries)
        {
            ShouldIncludePredicate = (ref entry) => entry.FileName.Equals(name, StringComparison.OrdinalIgnoreCase),
        };
        foreach (string entry in entries.OrderBy(entry => entry != name).ThenBy(static entry => entry, StringComparer.Ordinal))
        {
            if (FindFile($"{folder}/{entry}", names[1..]) is { } file) return file;
        }
        return null;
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

    /// <summary>Does nothing: only systems that ignore the case of letters need the check.</summary>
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

    // Tools can listen to which files the game reads, but for those that the listeners read.

    [ThreadStatic] static bool s_isTellingLoad;

    public static event Action<string>? onFileLoad;

    /// <summary>Nobody is told while it is not 0.</summary>
    public static int fileLoadEventDisable
    {
        get => Volatile.Read(ref s_fileLoadEventDisable);
        set => Volatile.Write(ref s_fileLoadEventDisable, value);
    }

    /// <summary>Calls nest: each true needs its false.</summary>
    public static void DisableFileLoadEvent(bool disable) => Interlocked.Add(ref s_fileLoadEventDisable, disable ? 1 : -1);

    public static void SendFileLoadEvent(string filePath)
    {
        if (fileLoadEventDisable != 0 || s_isTellingLoad) return;
        s_isTellingLoad = true;
        foreach (Action<string> listener in Delegate.EnumerateInvocationList(onFileLoad)) Utils.PCall(listener, filePath);
        s_isTellingLoad = false;
    }

    public enum TreeWalkerCmd
    {
        Continue = 0,
        /// <summary>Do not walk into this folder.</summary>
        Skip = 1,
        /// <summary>End the whole walk.</summary>
        Exit = 2,
        /// <summary>Leave the folder that this one lies in.</summary>
        Pop = 3,
    }

    /// <summary>What is asked about everything in a tree, by full path. An empty search pattern leaves all files, or folders, out.</summary>
    public interface ITreeWalker
    {
        bool IsRecursive();
        TreeWalkerCmd DoFile(string name);
        TreeWalkerCmd DoDirectory(string name);
        string FileSearchPattern();
        string DirectorySearchPattern();
    }

    /// <summary>
    /// Walks through a folder, its files first, then down into its subfolders, the last one first. A link to a folder that it lies in is not followed.
    /// </summary>
    public static void WalkTree(string dirName, ITreeWalker walker, bool ignoreHiddenDirectories)
    {
        using GlobalBuffer<string> waiting = GlobalBuffer<string>.Get();
        waiting.Add(StringUtils.StandardisePath(dirName));
        while (waiting.Count > 0)
        {
            string folder = waiting[^1];
            waiting.RemoveAt(waiting.Count - 1);
            if (!Directory.Exists(folder)) continue;
            if (!WalkFolder(folder, walker, ignoreHiddenDirectories, waiting) || !walker.IsRecursive()) return;
        }
    }

    /// <summary>False ends the walk.</summary>
    static bool WalkFolder(string folder, ITreeWalker walker, bool ignoreHidden, List<string> waiting)
    {
        string start = folder.EndsWith('/') ? folder : folder + "/";
        if (walker.FileSearchPattern() is { Length: > 0 } files)
        {
            foreach (string file in List(folder, files, Directory.GetFiles))
            {
                TreeWalkerCmd answer = walker.DoFile(start + Path.GetFileName(file));
                if (answer >= TreeWalkerCmd.Exit) return answer == TreeWalkerCmd.Pop;
            }
        }
        if (walker.DirectorySearchPattern() is { Length: > 0 } folders)
        {
            foreach (string path in List(folder, folders, Directory.GetDirectories))
            {
                // A folder that was deleted meanwhile has all attributes set, and so counts as hidden.
                if (ignoreHidden && (new DirectoryInfo(path).Attributes & FileAttributes.Hidden) != 0) continue;
                string subfolder = start + Path.GetFileName(path);
                TreeWalkerCmd answer = walker.DoDirectory(subfolder);
                if (answer >= TreeWalkerCmd.Exit) return answer == TreeWalkerCmd.Pop;
                if (answer == TreeWalkerCmd.Continue && !LeadsBack(subfolder)) waiting.Add(subfolder);
            }
        }
        return true;
    }

    static bool LeadsBack(string folder)
    {
        if (!IsLink(folder)) return false;
        string target = RealPath(folder);
        string? above = Path.GetDirectoryName(Path.GetFullPath(folder));
        while (above != null && RealPath(above) != target) above = Path.GetDirectoryName(above);
        return above != null;
    }

    /// <summary>The path without any link in it; "" when there is nothing.</summary>
    static unsafe string RealPath(string path)
    {
        const int LongestPath = 4096;
        byte* real = stackalloc byte[LongestPath];
        return GetRealPath(path, real) != 0 ? Marshal.PtrToStringUTF8((nint)real)! : "";
    }

    [LibraryImport("libc", EntryPoint = "realpath", StringMarshalling = StringMarshalling.Utf8)]
    private static unsafe partial nint GetRealPath(string path, byte* real);

    /// <summary>Others may delete what is being walked: a folder that has gone is empty.</summary>
    static string[] List(string folder, string pattern, Func<string, string, string[]> list)
    {
        try
        {
            return list(folder, pattern);
        }
        catch (DirectoryNotFoundException)
        {
            return [];
        }
    }

    /// <summary>Full paths; hidden folders are left out, here and below.</summary>
    public static List<string> GetFileList(string? path, Func<string, bool>? filter, bool recursive) => GetFileListEx(path, filter, null, recursive);

    public static List<string> GetFileListEx(string? path, Func<string, bool>? fileFilter, Func<string, bool>? directoryFilter, bool recursive)
    {
        var files = new List<string>();
        if (!string.IsNullOrEmpty(path)) WalkTree(path, new FileScanner(files, fileFilter, directoryFilter, recursive), true);
        return files;
    }

    /// <summary>What lies in a folder that the filter refuses is left out too.</summary>
    public static List<string> GetDirectoryList(string? path, Func<string, bool>? filter, bool recursive)
    {
        var folders = new List<string>();
        if (!string.IsNullOrEmpty(path)) WalkTree(path, new DirectoryScanner(folders, filter, recursive), true);
        return folders;
    }

    /// <summary>
    /// Deletes all that is in a folder, and the folder itself if wanted; a link goes without what it leads to. True when there was something
    /// and nothing of it is left.
    /// </summary>
    public static bool RemoveTree(string dirName, bool delSelf)
    {
        // With a separator at its end the name of a link would mean the folder behind it.
        dirName = Path.TrimEndingDirectorySeparator(dirName);
        var deleter = new TreeDeleter();
        int count;
        using (deleter)
        {
            if (!IsLink(dirName)) WalkTree(dirName, deleter, false);
            count = deleter.fileList.Count + deleter.dirList.Count;
        }
        if (delSelf && Directory.Exists(dirName)) deleter.Delete(dirName, Directory.Delete);
        if (deleter.error > 0) ULogFile.Shared.instance.LogWarning("{0} files and folders of '{1}' could not be deleted.", deleter.error, dirName);
        return count > 0 && deleter.error == 0;
    }

    static bool IsLink(string folder) => new DirectoryInfo(folder).LinkTarget != null;

    /// <summary>Walks everywhere and does nothing.</summary>
    public class BaseTreeWalker : ITreeWalker
    {
        public string fileSearchPattern = "*", directorySearchPattern = "*";

        public virtual bool IsRecursive() => true;
        public virtual TreeWalkerCmd DoFile(string name) => TreeWalkerCmd.Continue;
        public virtual TreeWalkerCmd DoDirectory(string name) => TreeWalkerCmd.Continue;
        public virtual string FileSearchPattern() => fileSearchPattern;
        public virtual string DirectorySearchPattern() => directorySearchPattern;
    }

    public class FileScanner : BaseTreeWalker
    {
        readonly List<string> _allFiles;
        readonly Func<string, bool>? _fileFilter, _directoryFilter;
        readonly bool _recursive;

        public FileScanner(List<string> allFiles, Func<string, bool>? fileFilter, Func<string, bool>? directoryFilter, bool recursive)
        {
            (_allFiles, _fileFilter, _directoryFilter, _recursive) = (allFiles, fileFilter, directoryFilter, recursive);
            if (!recursive) directorySearchPattern = "";
        }

        public override bool IsRecursive() => _recursive;

        public override TreeWalkerCmd DoFile(string name)
        {
            if (_fileFilter == null || _fileFilter(name)) _allFiles.Add(name);
            return TreeWalkerCmd.Continue;
        }

        public override TreeWalkerCmd DoDirectory(string name) =>
            _directoryFilter == null || _directoryFilter(name) ? TreeWalkerCmd.Continue : TreeWalkerCmd.Skip;
    }

    public class DirectoryScanner(List<string> allDirs, Func<string, bool>? filter, bool recursive) : BaseTreeWalker
    {
        readonly List<string> _allDirs = allDirs;
        readonly Func<string, bool>? _filter = filter;
        readonly bool _recursive = recursive;

        public override bool IsRecursive() => _recursive;
        public override string FileSearchPattern() => "";

        public override TreeWalkerCmd DoDirectory(string name)
        {
            if (_filter != null && !_filter(name)) return TreeWalkerCmd.Skip;
            _allDirs.Add(name);
            return TreeWalkerCmd.Continue;
        }
    }

    public class ExtractZipArgs
    {
        /// <summary>Folders in the archive, without a separator at the end, whose contents are taken; null takes everything.</summary>
        public string[]? srcDirectories;
        /// <summary>Patterns of paths to leave out: '*' stands for any characters, '?' for one or none.</summary>
        public string[]? excludeDirectories;
        /// <summary>Gets the number of files and of their bytes.</summary>
        public Action<int, long>? onBegin;
        /// <summary>Gets name and size of each file that was written, or, when nothing is, its whole path.</summary>
        public Action<string, long>? onProgress;
        /// <summary>Called in any case.</summary>
        public Action? onEnd;
        /// <summary>Writes nothing, and only reports what would be written.</summary>
        public bool scanOnly;
    }

    /// <summary>Unpacks a zip archive. A file that cannot be written, or would land outside of the folder, is logged and left out.</summary>
    /// <exception cref="InvalidDataException">The archive is damaged.</exception>
    public static void ExtractZipFile(string archiveFilenameIn, string outPath, ExtractZipArgs args)
    {
        ZipPackage? archive = null;
        try
        {
            archive = ZipPackage.Open(archiveFilenameIn);
            List<(ZipEntry entry, string path)> files = SelectFiles(archive, args, out long bytes);
            if (files.Count > 0) Utils.PCall(args.onBegin, files.Count, bytes);
            using var written = new NewFiles();
            foreach ((ZipEntry entry, string path) in files)
            {
                if (args.scanOnly) Utils.PCall(args.onProgress, entry.Name, entry.Size);
                else if (TryExtract(entry, outPath, path, written)) Utils.PCall(args.onProgress, Path.GetFileName(entry.Name), entry.Size);
                if (written.IsFull) Utils.PCall(written.Finish);
            }
            Utils.PCall(written.Finish);
        }
        finally
        {
            Utils.PCall(args.onEnd);
            archive?.Dispose();
        }
    }

    static List<(ZipEntry entry, string path)> SelectFiles(ZipPackage archive, ExtractZipArgs args, out long bytes)
    {
        var files = new List<(ZipEntry, string)>();
        bytes = 0;
        foreach (ZipEntry entry in archive.Entries)
        {
            if (entry.IsFolder || FindSource(entry.Name, args.srcDirectories) is not { } source) continue;
            if (args.excludeDirectories != null && Array.Exists(args.excludeDirectories, pattern => StringUtils.MatchWildcard(entry.Name, pattern))) continue;
            files.Add((entry, entry.Name[source.Length..]));
            bytes += entry.Size;
        }
        return files;
    }

    /// <summary>The beginning of an entry's name that is cut off when it is unpacked; null when the entry lies in none of the folders.</summary>
    static string? FindSource(string name, string[]? folders)
    {
        if (folders == null) return "";
        foreach (string folder in folders)
            if (name.StartsWith(folder + "/", StringComparison.Ordinal)) return folder + "/";
        return null;
    }

    static bool TryExtract(ZipEntry entry, string outPath, string path, NewFiles files)
    {
        try
        {
            // Some archives are made with the separators of Windows.
            string root = StringUtils.StandardisePath(Path.GetFullPath(outPath));
            string target = Path.GetFullPath(Path.Combine(root, path.Replace('\\', '/'))).Replace('\\', '/');
            if (!target.StartsWith(root, StringComparison.Ordinal)) throw new InvalidDataException($"zip entry '{entry.Name}' leads out of '{outPath}'");
            CreateDirectory(Path.GetDirectoryName(target)!, false);
            files.Add(target, overwrite: true, unfinished =>
            {
                using Stream source = entry.OpenChecked(), file = File.Create(unfinished);
                source.CopyTo(file);
            });
            return true;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }
}
