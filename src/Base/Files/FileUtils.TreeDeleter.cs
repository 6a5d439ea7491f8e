using System;
using System.Collections.Generic;
using System.IO;

namespace Morvek.Base;

partial class FileUtils
{
    /// <summary>Notes what it meets and deletes it at its end. What cannot be deleted stays in the lists.</summary>
    public class TreeDeleter : BaseTreeWalker, IDisposable
    {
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
            return IsLink(name) ? TreeWalkerCmd.Skip : TreeWalkerCmd.Continue;
        }

        public void Dispose()
        {
            fileList.RemoveAll(file => Delete(file, File.Delete));
            // The walk has met folders before what lies in them: the deepest have to go first.
            dirList.Reverse();
            dirList.RemoveAll(folder => Delete(folder, Directory.Delete));
        }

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
                error++;
                return false;
            }
        }
    }
}
