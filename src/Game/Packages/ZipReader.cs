using System;
using System.Collections.Generic;
using System.Threading;
using Morvek.Base;
using Morvek.NativeCore;

namespace PlumeGame;

/// <summary>
/// Takes single files out of an archive. Any thread: each has a handle of its own, so that they do not wait for each other.
/// </summary>
/// <param name="folder">What stands before every file name inside the archive.</param>
public sealed class ZipReader(string path, string folder) : IDisposable
{
    readonly Dictionary<int, Archive> _archives = [];
    readonly Dictionary<string, WorkerTask<bool>> _running = [];
    bool _disposed;

    /// <summary>
    /// Puts the file into a folder. With <paramref name="async"/> a worker does it and the answer is only that it will; the next call for the file tells
    /// how that went, and waits for it if need be.
    /// </summary>
    /// <param name="usage">By this number the native library asks for disk space.</param>
    public bool Unzip(string filename, string outpath, int usage, bool async)
    {
        if (FindArchive() is not { } archive) return false;
        string entry = folder + filename;
        WorkerTask<bool>? task;
        lock (_running)
        {
            _running.TryGetValue(filename, out task);
            if (async && task is not { ended: true })
            {
                if (task == null) _running[filename] = WorkerPool.Shared.Queue(() => archive.Extract(entry, outpath, usage));
                return true;
            }
            _running.Remove(filename);
        }
        if (task == null) return archive.Extract(entry, outpath, usage);
        task.Wait();
        if (UDebug.enabled || !task.result) ULogFile.Shared.instance.Log("UnzipAsync finished: {0}, result = {1}.", filename, task.result);
        return task.result;
    }

    public void Dispose()
    {
        lock (_archives)
        {
            _disposed = true;
            foreach (Archive archive in _archives.Values) archive.Close();
            _archives.Clear();
        }
        GC.SuppressFinalize(this);
    }

    ~ZipReader() => Dispose();

    /// <summary>Null once the reader is disposed.</summary>
    Archive? FindArchive()
    {
        lock (_archives)
        {
            if (_disposed) return null;
            if (_archives.TryGetValue(Environment.CurrentManagedThreadId, out Archive? archive)) return archive;
            archive = new Archive(path);
            _archives[Environment.CurrentManagedThreadId] = archive;
            return archive;
        }
    }

    /// <summary>An open archive. Workers that were started from its thread use it too, one after the other.</summary>
    sealed class Archive
    {
        readonly Lock _lock = new();
        nint _handle;

        internal Archive(string path)
        {
            _handle = Utils.PRCall(UnzipHelper._ZipOpen, path, (nint)0);
            if (_handle == 0) ULogFile.Shared.instance.Log("Open ZipArchive failed: '{0}'", path);
        }

        /// <summary>The file lies right in the folder; it appears there only when it is whole.</summary>
        internal bool Extract(string entry, string outpath, int usage)
        {
            const int Flatten = 1;
            lock (_lock)
            {
                if (_handle == 0) return false;
                int size = UnzipHelper._ZipFileSize(_handle, entry);
                return size >= 0 && UnzipHelper._UnzipFile(_handle, entry, outpath, Flatten, usage) == size;
            }
        }

        internal void Close()
        {
            lock (_lock)
            {
                if (_handle != 0) DLLAPI.Morvek_ZipClose(_handle);
                _handle = 0;
            }
        }
    }
}
