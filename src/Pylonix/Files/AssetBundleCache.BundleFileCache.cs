using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;

namespace Morvek.Pylonix;

partial class AssetBundleCache
{
    /// <summary>
    /// Every bundle file in use, and the plain copies that may be used again. The copies that nobody uses go, oldest first, when they grow too many or
    /// when too many files are open. Main thread.
    /// </summary>
    internal static class BundleFileCache
    {
        internal const long DefaultSize = 512L << 20;
        internal const int DefaultOpenCount = 400;

        static readonly SortedSet<FileItem> s_sortedFiles = [];
        static readonly Dictionary<string, FileItem> s_files = [];
        /// <summary>Files whose bundles are open, in memory or not.</summary>
        static readonly HashSet<string> s_loadedFiles = [];
        static readonly List<string> s_removeList = [];

        /// <summary>When false, files are not recorded.</summary>
        internal static volatile bool enabled = true;
        /// <summary>Set by a worker that ran out of disk space; cleared when copies have gone.</summary>
        internal static volatile bool ensureSpaceRequired;

        internal static long maxFileSizeInTotal = DefaultSize;
        internal static int maxOpenedFileCount = DefaultOpenCount;

        /// <summary>The size of all copies.</summary>
        internal static long curFileSizeInTotal { get; private set; }
        internal static long curMemoryFileSizeInTotal { get; private set; }
        internal static int curOpenedFileCount { get; private set; }
        internal static int curLoadedFileCount => s_loadedFiles.Count;
        internal static int curRemainOpenFileCount => maxOpenedFileCount - curOpenedFileCount;
        internal static bool isReachMaxOpenFileCount => curRemainOpenFileCount <= 0;

        static bool IsOverLimit(long size, int openCount) => size > maxFileSizeInTotal || openCount > maxOpenedFileCount;

        /// <summary>Notes a file, or that it is used again.</summary>
        /// <param name="opened">The engine holds it open.</param>
        /// <param name="readOnly">It belongs to the game's data: it neither counts nor goes.</param>
        /// <param name="loadFile">Its bundle is open.</param>
        internal static void EnCache(string filePath, string name, long size, bool opened, bool readOnly, bool loadFile)
        {
            if (opened || loadFile) s_loadedFiles.Add(filePath);
            if (s_files.TryGetValue(filePath, out FileItem? item)) s_sortedFiles.Remove(item);
            else
            {
                s_files.Add(filePath, item = new FileItem(filePath, size));
                if (!readOnly && !IsPackaged) curFileSizeInTotal += size;
            }
            if (loadFile && !opened) curMemoryFileSizeInTotal += item.size;
            if (opened && !item.opened) curOpenedFileCount++;
            if (item.name.Length == 0) item.name = name;
            (item.lastTouch, item.readOnly, item.opened) = (DateTime.UtcNow, readOnly, item.opened || opened);
            s_sortedFiles.Add(item);
            EnsureSpace(force: opened);
        }

        /// <summary>Locks a file that is about to be used. False for an unknown file.</summary>
        internal static bool LockFile(string filePath) => Change(filePath, static item => item.locked = true);

        /// <summary>Unlocks a file that was locked and never opened.</summary>
        internal static bool UnlockFile(string filePath) => Change(filePath, static item => item.locked = item.opened);

        /// <summary>Whether a copy is locked or open.</summary>
        internal static bool IsHeld(string filePath) => s_files.TryGetValue(filePath, out FileItem? item) && !item.canGo;

        /// <summary>Notes that a file was opened or closed; a closed one is locked no more. False when it is not known.</summary>
        internal static bool SetOpenState(string filePath, bool opened, bool loaded, bool fromMemory)
        {
            if (loaded) s_loadedFiles.Add(filePath);
            else s_loadedFiles.Remove(filePath);
            if (!s_files.TryGetValue(filePath, out FileItem? item)) return false;
            if (fromMemory && !loaded && !opened) curMemoryFileSizeInTotal -= item.size;
            if (opened != item.opened) curOpenedFileCount += opened ? 1 : -1;
            return Change(filePath, item => item.opened = item.locked = opened);
        }

        /// <param name="force">Bundles that nobody holds are closed at once.</param>
        internal static void EnsureSpace(bool force) => Utils.PCall(MakeSpace, force);

        static void MakeSpace(bool force)
        {
            if (IsPackaged || !IsOverLimit(curFileSizeInTotal, curOpenedFileCount)) return;
            ULogFile.Shared.instance.Log("ABM: curOpenedFileCount cur/max = {0}/{1}", curOpenedFileCount, maxOpenedFileCount);
            if (AssetBundleManager.valid) AssetBundleManager.sharedInstance!.Sweep(force);
            long size = curFileSizeInTotal;
            int openCount = curOpenedFileCount;
            foreach (FileItem item in s_sortedFiles)
            {
                if (!IsOverLimit(size, openCount)) break;
                if (!item.canGo) continue;
                s_removeList.Add(item.path);
                size -= item.size;
                openCount = Math.Max(0, openCount - 1);
            }
            RemoveListed();
            if (!IsOverLimit(curFileSizeInTotal, curOpenedFileCount)) return;
            string message = $"ABM: BundleFileCache EnsureSpace failed, cur/size {curOpenedFileCount}/{StringUtils.FormatMemorySize(curFileSizeInTotal)}";
            if (UDebug.enabled) ULogFile.Shared.instance.LogWarning(message);
            else ULogFile.Shared.instance.Log(message);
        }

        /// <summary>Deletes all copies that nobody uses when a worker wants their space. Once a frame, and while the main thread waits for a worker.</summary>
        internal static void FreeDiskSpace()
        {
            if (!ensureSpaceRequired) return;
            Utils.PCall(DeleteUnused);
            ensureSpaceRequired = false;
        }

        static void DeleteUnused()
        {
            if (AssetBundleManager.valid) AssetBundleManager.sharedInstance!.Sweep(force: true);
            s_removeList.AddRange(s_sortedFiles.Where(static item => item.canGo).Select(static item => item.path));
            foreach (string path in s_removeList) Delete(path, null);
            ULogFile.Shared.instance.Log("ABM: {0} copies of bundles have made room on the disk.", s_removeList.Count);
            s_removeList.Clear();
        }

        /// <summary>The names are free at once; a worker deletes the files, which takes long for large ones.</summary>
        static void RemoveListed()
        {
            if (s_removeList.Count == 0) return;
            List<string> renamed = [];
            foreach (string path in s_removeList) Delete(path, renamed);
            s_removeList.Clear();
            if (renamed.Count > 0) WorkerPool.Shared.Queue(() => renamed.ForEach(static path => Glue.DeleteFile(path)));
        }

        /// <summary>Forgets a copy and deletes its file, or renames it for somebody who does that later. False for one that is in use.</summary>
        internal static bool Delete(string filePath, List<string>? asyncRemoveList)
        {
            if (!s_files.TryGetValue(filePath, out FileItem? item) || !item.canGo) return false;
            s_files.Remove(filePath);
            s_sortedFiles.Remove(item);
            curFileSizeInTotal -= item.size;
            if (Glue.IsFile(filePath)) Remove(filePath, asyncRemoveList);
            if (UDebug.enabled)
                ULogFile.Shared.instance.Log("ABM: BundleFileCache.Delete '{0}': name = '{1}', size = {2}, total = {3}, elapsed = {4}/s", filePath, item.name,
                    StringUtils.FormatMemorySize(item.size), StringUtils.FormatMemorySize(curFileSizeInTotal),
                    (int)(DateTime.UtcNow - item.lastTouch).TotalSeconds);
            return true;
        }

        static void Remove(string filePath, List<string>? asyncRemoveList)
        {
            string renamed = filePath + ".deleted";
            if (asyncRemoveList == null) Glue.DeleteFile(filePath);
            else
            {
                Glue.DeleteFile(renamed);
                if (Glue.RenameFile(filePath, renamed)) asyncRemoveList.Add(renamed);
            }
        }

        /// <summary>Files are sorted by the fields that change, so the file is removed and added again.</summary>
        static bool Change(string filePath, Action<FileItem> change)
        {
            if (!s_files.TryGetValue(filePath, out FileItem? item)) return false;
            s_sortedFiles.Remove(item);
            change(item);
            item.lastTouch = DateTime.UtcNow;
            s_sortedFiles.Add(item);
            return true;
        }

        /// <summary>Those that can go come first: not locked, closed, and unused for the longest time.</summary>
        sealed class FileItem(string path, long size) : IComparable<FileItem>
        {
            internal readonly string path = path;
            internal readonly long size = size;
            internal string name = "";
            internal DateTime lastTouch;
            internal bool opened, locked, readOnly;

            internal bool canGo => !opened && !locked && !readOnly;

            public int CompareTo(FileItem? other)
            {
                int order = locked.CompareTo(other!.locked);
                if (order == 0) order = opened.CompareTo(other.opened);
                if (order == 0) order = lastTouch.CompareTo(other.lastTouch);
                return order != 0 ? order : string.CompareOrdinal(path, other.path);
            }
        }
    }
}
