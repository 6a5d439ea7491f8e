/*
 * Supplies the visitors that WalkTree calls back while it goes through a tree. The answers of
 * DoFile and DoDirectory steer the walk, and BaseTreeWalker gives defaults that let it go on
 * everywhere. The two scanners fill a list that the caller hands in and keeps. TreeDeleter only
 * collects during the walk and deletes in Dispose, so the walk must have ended by then.
 */
using System;
using System.Collections.Generic;
using System.IO;

namespace Morvek.Base;

partial class FileUtils
{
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

    /// <summary>Notes what it meets and deletes it at its end. What cannot be deleted stays in the lists.</summary>
    public class TreeDeleter : BaseTreeWalker, IDisposable
    {
        /// <summary>
        /// RemoveTree has to count these before Dispose, which takes out what was deleted.
        /// </summary>
        public List<string> fileList = [], dirList = [];
        public int error;

        public override TreeWalkerCmd DoFile(string name)
        {
            fileList.Add(name);
            return TreeWalkerCmd.Continue;
        }

        public override TreeWalkerCmd DoDirectory(string name)
        {
            dirList.Add(name);
            // A link is noted, so that it is deleted itself, but not entered: otherwise the files
            // it leads to would be deleted too.
            return IsLink(name) ? TreeWalkerCmd.Skip : TreeWalkerCmd.Continue;
        }

        public void Dispose()
        {
            // Files go first, because Directory.Delete without a recursive flag refuses a folder
            // that is not empty.
            fileList.RemoveAll(file => Delete(file, File.Delete));
            // Folders were met before what lies in them.
            dirList.Reverse();
            dirList.RemoveAll(folder => Delete(folder, Directory.Delete));
        }

        /// <summary>
        /// The first refusal of access leads to one more try with the read-only flag cleared;
        /// isProtected marks that try and so prevents a third.
        /// </summary>
        internal bool Delete(string path, Action<string> delete, bool isProtected = false)
        {
            try
            {
                if (isProtected) File.SetAttributes(path, File.GetAttributes(path) & ~FileAttributes.ReadOnly);
                delete(path);
                return true;
            }
            catch (UnauthorizedAccessException) when (!isProtected)
            {
                return Delete(path, delete, true);
            }
            catch (Exception e) when (e is DirectoryNotFoundException or FileNotFoundException)
            {
                return true;   // somebody else was faster
            }
            catch (Exception e) when (e is IOException or UnauthorizedAccessException)
            {
                // Folders above a leftover fail as well: a file that stays in a/b, below the
                // start, counts 3, for itself, b and a.
                error++;
                return false;
            }
        }
    }

    public class FileScanner : BaseTreeWalker
    {
        readonly List<string> m_allFiles;
        readonly Func<string, bool>? m_fileFilter, m_directoryFilter;
        readonly bool m_recursive;

        public FileScanner(List<string> allFiles, Func<string, bool>? fileFilter, Func<string, bool>? directoryFilter, bool recursive)
        {
            (m_allFiles, m_fileFilter, m_directoryFilter, m_recursive) = (allFiles, fileFilter, directoryFilter, recursive);
            // With an empty pattern WalkFolder does not list subfolders, so the directory filter
            // is not asked either.
            if (!recursive) directorySearchPattern = "";
        }

        public override bool IsRecursive() => m_recursive;

        public override TreeWalkerCmd DoFile(string name)
        {
            if (m_fileFilter == null || m_fileFilter(name)) m_allFiles.Add(name);
            return TreeWalkerCmd.Continue;
        }

        public override TreeWalkerCmd DoDirectory(string name) =>
            m_directoryFilter == null || m_directoryFilter(name) ? TreeWalkerCmd.Continue : TreeWalkerCmd.Skip;
    }

    public class DirectoryScanner(List<string> allDirs, Func<string, bool>? filter, bool recursive) : BaseTreeWalker
    {
        readonly List<string> m_allDirs = allDirs;
        readonly Func<string, bool>? m_filter = filter;
        readonly bool m_recursive = recursive;

        /// <summary>
        /// When false, the walk ends after the start folder, whose direct subfolders have been
        /// noted by then.
        /// </summary>
        public override bool IsRecursive() => m_recursive;
        public override string FileSearchPattern() => "";

        public override TreeWalkerCmd DoDirectory(string name)
        {
            // Skip also keeps the folder off the waiting list, so nothing below it reaches the
            // filter.
            if (m_filter != null && !m_filter(name)) return TreeWalkerCmd.Skip;
            m_allDirs.Add(name);
            return TreeWalkerCmd.Continue;
        }
    }
}
