/*
 * Downloads a package's bundles in the background and swaps each into the game's bundle folder
 * once it has been checked. Start queues Run on a worker and posts Watch, which waits for the
 * worker and then reports. Run needs the list first, then takes the bundles one by one or out of
 * an archive; both ways end in Take, which does the checking and replacing. The worker fills the
 * counters and Watch reads them only after the work has ended. They are never reset, so an
 * instance serves one run, and isCanceled is asked on both threads.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.IO.Compression;
using Launcher;
using Morvek.Base;
using Morvek.Core;

namespace PlumeGame;

/// <summary>
/// Brings a package of bundles into the copy of the data, where the game finds them. A worker fetches the package's list, then the bundles; only those
/// that are what the list says replace older ones.
/// </summary>
/// <param name="isOneByOne">Whether each bundle is fetched on its own; else all come in one archive.</param>
sealed class PackageDownload(string package, string address, bool isOneByOne, Predicate<PackageDownload> isCanceled)
{
    /// <summary>
    /// Ends a fetch one by one when this many bundles have failed; the archive way doesn't look at
    /// it.
    /// </summary>
    const int MostErrors = 100;

    /// <summary>
    /// Counted without a lock, so ids are distinct as long as instances are created on one thread.
    /// The first is 1.
    /// </summary>
    static int s_ids;

    readonly string _folder = ProjectPath.persistentDataPath + "/StreamingAssets/AssetBundles";
    readonly BundleInfoList _bundles = new();
    readonly long _start = Utils.GetSystemTicksMS64();
    byte[]? _buffer;
    int _fetched, _errors;
    long _size;

    internal int Id { get; } = ++s_ids;

    static LogFile Log => ULogFile.Shared.instance;

    /// <param name="onEnd">Hears on the main thread whether all bundles are there; nothing after it was canceled.</param>
    internal void Start(Action<bool> onEnd)
    {
        WorkerTask work = WorkerPool.Shared.Queue(Run);
        DeferredActionQueue.PostTask(Watch, -1, 0, DeferredActionQueue.UpdateType.LateUpdate, DeferredActionQueue.TimeType.RealTime);

        // Returns false to be asked again and true when the watch is over. A cancel ends it at
        // once, without waiting for the worker, which looks at isCanceled itself between bundles.
        bool Watch()
        {
            if (isCanceled(this))
            {
                Log.Log("app.download.{0} canceled.", package);
                return true;
            }
            if (!work.ended) return false;
            long seconds = (Utils.GetSystemTicksMS64() - _start) / 1000;
            if (_bundles.count > 0)
            {
                Log.Log(
                    "app.download.{0} finished: totalCount = {1}/{2}, size = {3}, elapsed = {4}/s",
                    package, _fetched, _bundles.count, StringUtils.FormatMemorySize(_size), seconds);
            }
            // If the list could not be read, both counts are 0 and would be equal, so the first
            // condition keeps that from being reported as success.
            onEnd(_bundles.count > 0 && _fetched == _bundles.count);
            return true;
        }
    }

    void Run()
    {
        FileUtils.CreateDirectory(_folder, pathIsFileName: false);
        if (!ReadList()) return;
        if (isOneByOne) FetchBundles();
        else FetchArchive();
    }

    /// <summary>Reads the package's list. It is stored under the package's name and deleted again: the game has a list of its own there.</summary>
    bool ReadList()
    {
        string url = $"{address}/{package}/BundleInfo.json";
        if (FileUtils.FindPlaceBelow(_folder, package + ".json") is { } place && Download(url, place, false) > 0 && File.Exists(place))
        {
            // The text is read and the file deleted before parsing, so the list is gone from the
            // folder even when Load refuses it.
            string text = File.ReadAllText(place);
            File.Delete(place);
            if (_bundles.Load(text)) return true;
        }
        using var scope = new ULogFile.EnableStackTraceScope(0);
        Log.LogError("app.download.{0} failed: '{1}' does not exist.", package, url);
        return false;
    }

    void FetchBundles()
    {
        int index = 0;
        foreach (string name in _bundles.all)
        {
            if (isCanceled(this) || _errors == MostErrors) return;
            string url = $"{address}/{package}/{name}.ab";
            // Stays 0 when Take finds no place for the name and so never calls the lambda.
            long size = 0;
            bool isMatched = Take(name, place => size = Download(url, place, false));
            // A negative result of the download counts as 0, so it can't lower the total.
            _size += Math.Max(size, 0);
            // The percentage counts bundles tried, matched or not, in whole numbers: the third of
            // 8 gives 300 / 8 = 37.
            UDebug.Print(
                "[ {0:00}% ]download file from: '{1}', size = {2}, matched = {3}",
                100 * ++index / _bundles.count, url, StringUtils.FormatMemorySize(size), isMatched ? "yes" : "no");
        }
    }

    void FetchArchive()
    {
        string archive = $"{_folder}/{package}.zip";
        _size = Download($"{address}/{package}.zip", archive, true);
        if (!File.Exists(archive))
        {
            Log.LogError("Zip archive file does not exists: '{0}'", archive);
            return;
        }
        try
        {
            using ZipArchive zip = ZipFile.OpenRead(archive);
            var entries = new Dictionary<string, ZipArchiveEntry>(StringComparer.OrdinalIgnoreCase);
            // Keyed by file name without the folder and without regard to case; of two entries
            // with the same name the later one wins. Only names on the list are looked up, so
            // other entries are not extracted.
            foreach (ZipArchiveEntry entry in zip.Entries) entries[entry.Name] = entry;
            foreach (string name in _bundles.all)
            {
                if (isCanceled(this)) return;
                if (entries.TryGetValue(name + ".ab", out ZipArchiveEntry? entry)) Take(name, place => entry.ExtractToFile(place, true));
            }
        }
        finally
        {
            // Runs also after a cancel or an exception. The zip is declared inside the try and so
            // is closed before its file is deleted.
            File.Delete(archive);
        }
    }

    /// <summary>Fetches a bundle, and keeps it if it is the one on the list.</summary>
    bool Take(string name, Action<string> fetch)
    {
        if (FileUtils.FindPlaceBelow(_folder, name + ".ab") is { } place)
        {
            // The new file lies beside the old one, which stays usable until the new one has
            // passed the check.
            string fresh = place + ".new";
            try
            {
                fetch(fresh);
                if (File.Exists(fresh) && IsListed(name, fresh))
                {
                    File.Move(fresh, place, overwrite: true);
                    _fetched++;
                    return true;
                }
            }
            catch (Exception e) when (e is IOException or InvalidDataException)
            {
                Log.LogException(e);
            }
            finally
            {
                // After a successful move there is nothing left under this name, and File.Delete
                // then does nothing.
                File.Delete(fresh);
            }
        }
        // Reached when there is no place, no file, a mismatch or a caught exception, so each
        // counts as one error.
        _errors++;
        return false;
    }

    bool IsListed(string name, string file)
    {
        BundleInfoList.Info listed = _bundles.Get(name);
        // A listed size below 1 or an empty md5 leaves that comparison out. The length comes
        // first, so a file of the wrong size isn't hashed.
        return (listed.size < 1 || listed.size == new FileInfo(file).Length)
            && (string.IsNullOrEmpty(listed.md5) || listed.md5.Equals(NativeAPI.HashFileMD5(file), StringComparison.OrdinalIgnoreCase));
    }

    long Download(string url, string place, bool logsProgress) => ConsoleCommands.DownloadFile(ref _buffer, url, place, 0, -1, -1, logsProgress);
}
