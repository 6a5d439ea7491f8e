using System;
using System.Collections.Generic;
using System.IO;

namespace Morvek.Base;

partial class FileUtils
{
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

    /// <summary>Walks through a folder, its files first, then down into its subfolders, the last one first.</summary>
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
                // One that has gone meanwhile has all attributes.
                if (ignoreHidden && (new DirectoryInfo(path).Attributes & FileAttributes.Hidden) != 0) continue;
                string subfolder = start + Path.GetFileName(path);
                TreeWalkerCmd answer = walker.DoDirectory(subfolder);
                if (answer >= TreeWalkerCmd.Exit) return answer == TreeWalkerCmd.Pop;
                if (answer == TreeWalkerCmd.Continue) waiting.Add(subfolder);
            }
        }
        return true;
    }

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
}
